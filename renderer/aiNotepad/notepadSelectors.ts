/** Selectors for code outside the notepad. */
export * from './selectors/captureSelectors';
export * from './selectors/contentSelectors';
export * from './selectors/meetingSelectors';
export * from './selectors/permissionSelectors';
export * from './selectors/selectNotepadAvailable';
