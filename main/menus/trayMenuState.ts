export function setMeetingRecording(_on: boolean): void {}
export function setClipsRecording(_on: boolean): void {}
export function setQuickNoteAvailable(_on: boolean): void {}
