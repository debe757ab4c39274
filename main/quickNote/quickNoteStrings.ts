/**
 * Translates the texts of the quick note page and returns them under the short names that `keys`
 * maps to translation keys.
 */
const keys = {
  heading: 'quick_note_heading',
  titlePlaceholder: 'quick_note_title_placeholder',
  bodyPlaceholder: 'quick_note_body_placeholder',
  keepOnScreen: 'quick_note_keep_on_screen',
  close: 'quick_note_close',
  hint: 'quick_note_hint',
  openInNotepad: 'quick_note_open_in_notepad',
};

export const quickNoteStrings = (translate: (key: string) => string): Record<string, string> =>
  Object.fromEntries(Object.entries(keys).map(([name, key]) => [name, translate(key)]));
