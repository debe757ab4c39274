import { EditorWindowManager } from './EditorWindowManager';

const manager = new EditorWindowManager();

export const getEditorWindowManager = (): EditorWindowManager => manager;
export const openEditorCount = (): number => manager.openEditorCount();
export const getFocusedSession = () => manager.getFocusedSession();
export const markSaved = (pageId: number): void => manager.markSaved(pageId);

/** Whether the capture began while this application was in front; so does every one that no editor asks about. */
export const capturedOnScreen = (pageId: number): boolean => manager.capturedOnScreen(pageId) ?? true;

export const reopenAfterQuit = (): Promise<void> => manager.reopenAfterQuit();

/** Whether a window holds what would be lost with it. */
export const hasUnsavedWork = (): boolean => manager.hasUnsavedWork();
