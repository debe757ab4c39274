import type { FocusedEditor } from '../startup/hostFeatures';

export function refreshEditorMenuItems(_getFocused: () => FocusedEditor | null): void {}
