import type { WebContents } from 'electron';

export function attachTextContextMenu(_page: WebContents): void {}
