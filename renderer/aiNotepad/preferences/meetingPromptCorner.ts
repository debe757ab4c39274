const STORED = 'aiNotepad.meetingPromptCorner';

export const promptCorners = ['top-right', 'top-left', 'bottom-right', 'bottom-left'] as const;
export type PromptCorner = (typeof promptCorners)[number];

export const isPromptCorner = (value: unknown): value is PromptCorner => promptCorners.includes(value as PromptCorner);

/** Returns the corner of the screen in which the app announces a detected meeting. */
export function readMeetingPromptCorner(): PromptCorner {
  try {
    const stored = localStorage.getItem(STORED);
    return isPromptCorner(stored) ? stored : 'top-right';
  } catch {
    return 'top-right';
  }
}

export function saveMeetingPromptCorner(corner: PromptCorner): void {
  try {
    localStorage.setItem(STORED, corner);
  } catch {
    // If local storage is full or blocked, the user's choice has no effect.
  }
}
