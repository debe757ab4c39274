import { cutText } from './cutText';
import { isRecord } from './isRecord';

/** The first three channels connect the host with the main page, the others connect it with the quick note window. */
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

/** Everything that the quick note's page needs each time it is shown. */
export interface QuickNotePageData {
  strings: Record<string, string>;
  lang: string;
  platform: 'darwin' | 'win32' | 'linux';
  dark: boolean;
  theme: QuickNoteTheme;
  keepOnScreen: boolean;
  draft: QuickNoteDraft;
}

export interface PendingQuickNote extends QuickNoteDraft {
  /** Identifies the note, so that it is added to the notepad only once even if the host sends it twice. */
  id: string;
  /** The user who wrote the note. Null when no user was known. */
  ownerId: string | null;
  /** True to open the note as soon as it is in the notepad. */
  open: boolean;
  createdAt: string;
}

const quickNoteIdPattern = /^[A-Za-z0-9-]{8,64}$/;

const MOST_TITLE_CHARS = 255;
const MOST_BODY_CHARS = 100_000;

export const cleanQuickNoteDraft = ({ title, body }: QuickNoteDraft): QuickNoteDraft => ({
  title: cutText(title.replace(/[\r\n]+/g, ' '), MOST_TITLE_CHARS),
  body: cutText(body, MOST_BODY_CHARS),
});

const COLOUR = /^(?:#[0-9a-f]{3,8}|(?:rgb|hsl)a?\([\d.%\s,/+-]+\))$/i;

/**
 * Keeps the accent colour only if it is valid. Other text could change the style of the page into which it is inserted.
 */
export function cleanQuickNoteTheme(theme: unknown): QuickNoteTheme {
  const accent = isRecord(theme) && typeof theme.accent === 'string' ? theme.accent.trim() : '';
  return COLOUR.test(accent) ? { accent } : {};
}

/** Returns a user id as text, or null for an invalid one. */
export const cleanOwnerId = (value: unknown): string | null =>
  typeof value === 'string' || typeof value === 'number' ? String(value).trim() || null : null;

export const isBlankQuickNote = ({ title, body }: QuickNoteDraft): boolean => !title.trim() && !body.trim();

/** Validates a stored or received note. Null when it is invalid or blank. */
export function readPendingQuickNote(value: unknown, now: () => string): PendingQuickNote | null {
  if (!isRecord(value)) return null;
  const { id, title, body, ownerId, open, createdAt } = value;
  if (typeof id !== 'string' || !quickNoteIdPattern.test(id)) return null;
  if (typeof title !== 'string' || typeof body !== 'string') return null;
  const draft = cleanQuickNoteDraft({ title, body });
  if (isBlankQuickNote(draft)) return null;
  const madeAt = typeof createdAt === 'string' ? createdAt : now();
  return { id, ...draft, ownerId: cleanOwnerId(ownerId), open: open === true, createdAt: madeAt };
}
