/** The first three pass between the host and the main page, the others between the host and the quick note window. */
export const quickNoteChannels = {
  context: 'quick-note:context',
  file: 'quick-note:file',
  filed: 'quick-note:filed',

  show: 'quick-note:show',
  reset: 'quick-note:reset',
  theme: 'quick-note:theme',
  draft: 'quick-note:draft',
  close: 'quick-note:close',
  openInNotepad: 'quick-note:open-in-notepad',
  keep: 'quick-note:keep',
} as const;

export interface QuickNoteTheme {
  accent?: string;
}

export interface QuickNoteDraft {
  title: string;
  body: string;
}

/** All that the quick note's page needs at each showing. */
export interface QuickNoteShow {
  strings: Record<string, string>;
  lang: string;
  platform: 'darwin' | 'win32' | 'linux';
  dark: boolean;
  theme: QuickNoteTheme;
  keepOnScreen: boolean;
  draft: QuickNoteDraft;
}
