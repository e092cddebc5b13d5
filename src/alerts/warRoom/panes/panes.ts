/*
 * Maps each section of the war room to the component that draws it.
 */
import type { Component } from 'vue'
import CaseFilePane from '../caseRecord/CaseFilePane.vue'
import type { SectionId } from '../sections'
import AdvisorPane from './AdvisorPane.vue'
import BreachesPane from './BreachesPane.vue'
import CommentsPane from './CommentsPane.vue'
import EvidencePane from './EvidencePane.vue'
import NotificationsPane from './NotificationsPane.vue'
import OverviewPane from './OverviewPane.vue'
import TasksPane from './TasksPane.vue'
import TimelinePane from './TimelinePane.vue'

/**
 * `Record` makes the compiler demand a pane for each `SectionId`, so a section added to `SECTIONS`
 * does not compile until it has one here.
 */
export const PANES: Record<SectionId, Component> = {
  overview: OverviewPane,
  case: CaseFilePane,
  advisor: AdvisorPane,
  followups: TasksPane,
  timeline: TimelinePane,
  evidence: EvidencePane,
  comments: CommentsPane,
  comms: NotificationsPane,
  breach: BreachesPane,
}
