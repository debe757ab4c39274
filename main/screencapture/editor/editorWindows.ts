import { EditorWindowManager } from './EditorWindowManager';

const manager = new EditorWindowManager();

export const getEditorWindowManager = (): EditorWindowManager => manager;
export const openEditorCount = (): number => manager.openEditorCount();
export const getFocusedSession = () => manager.getFocusedSession();
export const markSaved = (pageId: number): void => manager.markSaved(pageId);

/** True when the capture began while this app was in front. Also true for pages other than editors. */
export const capturedOnScreen = (pageId: number): boolean => manager.capturedOnScreen(pageId) ?? true;

export const reopenAfterQuit = (): Promise<void> => manager.reopenAfterQuit();

export const hasUnsavedWork = (): boolean => manager.hasUnsavedWork();
