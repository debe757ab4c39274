/** Selectors for the notepad's state. */
export * from './selectors/captureSelectors';
export * from './selectors/contentSelectors';
export * from './selectors/meetingSelectors';
export * from './selectors/permissionSelectors';
export * from './selectors/selectNotepadAvailable';
