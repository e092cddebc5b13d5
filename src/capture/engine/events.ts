/** Cancelable, with the `token` of a self-screening pass: who cancels it takes the pass over. */
export const HEALTH_PASS_EVENT = 'folioscan:health-pass'
/** A volume key was pressed. */
export const SHUTTER_EVENT = 'folioscan:shutter'
/** The back key was pressed while a sheet lies over the camera. */
export const BACK_EVENT = 'folioscan:back'
