/** Kept as the server writes it. */
export type UserId = number | string

/** A yes or no as records and the server keep it. */
export type Flag = 0 | 1

export type RiskLevel = 'LOW' | 'MEDIUM' | 'HIGH' | 'CRITICAL'

export type RoutingLevel = 'POE' | 'DISTRICT' | 'PHEOC' | 'NATIONAL'

export type Sex = 'MALE' | 'FEMALE' | 'OTHER' | 'UNKNOWN'

export type TravelDirection = 'ENTRY' | 'EXIT' | 'TRANSIT'

export type TemperatureUnit = 'C' | 'F'

export type TravelDocumentType = 'PASSPORT' | 'NATIONAL_ID' | 'LAISSEZ_PASSER' | 'OTHER'

export type ReferralPriority = 'NORMAL' | 'HIGH' | 'CRITICAL'

export type ReferralStatus = 'OPEN' | 'IN_PROGRESS' | 'CLOSED'

export type CaseStatus = 'OPEN' | 'IN_PROGRESS' | 'DISPOSITIONED' | 'CLOSED'
