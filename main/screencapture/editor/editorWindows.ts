import { EditorWindowManager } from './EditorWindowManager';

const manager = new EditorWindowManager();

export const getEditorWindowManager = (): EditorWindowManager => manager;
export const openEditorCount = (): number => manager.openEditorCount();
export const getFocusedSession = () => manager.getFocusedSession();
export const markSaved = (pageId: number): void => manager.markSaved(pageId);

/**
 * True when this app was in front when the capture began and when its editor opened. Always true for reopened editors,
 * and for pages that aren't editors.
 */
export const capturedOnScreen = (pageId: number): boolean => manager.capturedOnScreen(pageId) ?? true;

export const reopenAfterQuit = (): Promise<void> => manager.reopenAfterQuit();

export const hasUnsavedWork = (): boolean => manager.hasUnsavedWork();
