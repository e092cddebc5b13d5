import { aggregatedRoutes } from './aggregated'
import { templateColumnRoutes } from './aggregatedColumns'
import { templateRoutes } from './aggregatedTemplates'
import { alertCaseFileRoutes } from './alertCaseFile'
import { alertLifecycleRoutes } from './alertLifecycle'
import { alertRoutes } from './alerts'
import { alertWorkRoutes } from './alertWork'
import { authRoutes } from './auth'
import { caseRoutes } from './cases'
import { contactRoutes } from './contacts'
import { dashboardRoutes } from './dashboard'
import { followUpRoutes } from './followUps'
import { geographyRoutes } from './geography'
import { helpRoutes } from './help'
import { homeRoutes } from './home'
import { notificationPrefRoutes } from './notificationPrefs'
import { notificationRoutes } from './notifications'
import { passRoutes } from './passes'
import { passScanRoutes } from './passScans'
import { referenceRoutes } from './reference'
import { referralQueueRoutes } from './referralQueue'
import { registerRoutes } from './registers'
import { screeningRoutes } from './screenings'
import { travellerRoutes } from './travellers'
import { userRoutes } from './users'

/** One file a subject, in the order of the alphabet. */
export const ROUTES = [
  aggregatedRoutes,
  templateColumnRoutes,
  templateRoutes,
  alertCaseFileRoutes,
  alertLifecycleRoutes,
  alertRoutes,
  alertWorkRoutes,
  authRoutes,
  caseRoutes,
  contactRoutes,
  dashboardRoutes,
  followUpRoutes,
  geographyRoutes,
  helpRoutes,
  homeRoutes,
  notificationPrefRoutes,
  notificationRoutes,
  passRoutes,
  passScanRoutes,
  referenceRoutes,
  referralQueueRoutes,
  registerRoutes,
  screeningRoutes,
  travellerRoutes,
  userRoutes,
]
