import type { WebContents } from 'electron';

export function refreshEditorMenuItems(_getFocused: () => WebContents | null): void {}
