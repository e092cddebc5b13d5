/** The inputs of the step sheet that the view itself puts the focus on. */
export const CAPTURE_INPUT_IDS = {
  name: 'ps-name',
  temp: 'ps-temp',
  /** The button "No symptoms". */
  symptoms: 'ps-no-symptoms',
} as const

/** The part of the step sheet that holds the inputs. */
export const STEP_BODY_ID = 'ps-step-body'
