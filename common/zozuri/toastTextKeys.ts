/** Keys of the translated texts in the toast that announces a meeting. */
export const toastTextKeys = {
  meetingDetected: 'toast_meeting_detected',
  callDetected: 'toast_call_detected',
  meetingStarting: 'toast_meeting_starting',
  meetingUnderWay: 'toast_meeting_under_way',
  takeNotesQuestion: 'toast_take_notes_question',
  dismiss: 'toast_dismiss',
  clickToTakeNotes: 'toast_click_to_take_notes',
  willCapture: 'toast_notepad_will_capture',
  otherOneAuto: 'toast_other_one_auto',
  otherManyAuto: 'toast_other_many_auto',
  otherOnePrompt: 'toast_other_one_prompt',
  otherManyPrompt: 'toast_other_many_prompt',
  countdownOne: 'toast_countdown_one',
  countdownMany: 'toast_countdown_n',
  promptCaption: 'toast_prompt_caption',
} as const;

/**
 * The texts are keyed by the property names, such as `countdownMany`, and not by the translation
 * keys, such as `toast_countdown_n`. An entry added above becomes required here, so code that
 * builds a complete set must supply its text.
 */
export type ToastTexts = Record<keyof typeof toastTextKeys, string>;
