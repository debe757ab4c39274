import { isRecord } from './isRecord';
import { compareSemver, parseSemver } from './semver';

export const RELEASE_NOTE_SECTIONS = ['new', 'improved', 'fixed'] as const;

type NotesBlock = { summary: string } & Record<(typeof RELEASE_NOTE_SECTIONS)[number], string[]>;

export interface Release {
  version: string;
  channel: 'qa' | 'production';
  /** For example 2026-03-14. */
  date: string;
  notes: { en: NotesBlock } & Record<string, NotesBlock>;
}

export interface ReleaseNotes {
  schema: 1;
  channel: 'qa' | 'production';
  releases: Release[];
}

const isChannel = (value: unknown): value is Release['channel'] => value === 'qa' || value === 'production';
const isFilledText = (value: unknown) => typeof value === 'string' && value.trim() !== '';

function isNotesBlock(value: unknown): value is NotesBlock {
  return (
    isRecord(value) &&
    isFilledText(value.summary) &&
    RELEASE_NOTE_SECTIONS.every((section) => {
      const items = value[section];
      return Array.isArray(items) && items.every(isFilledText);
    })
  );
}

function isRelease(value: unknown): value is Release {
  return (
    isRecord(value) &&
    parseSemver(value.version) !== null &&
    isChannel(value.channel) &&
    typeof value.date === 'string' &&
    /^\d{4}-\d{2}-\d{2}$/.test(value.date) &&
    isRecord(value.notes) &&
    isNotesBlock(value.notes.en) &&
    Object.values(value.notes).every(isNotesBlock)
  );
}

/** Removes invalid releases from a release notes document. Null when the document itself is invalid. */
export function validateReleaseNotes(document: unknown): ReleaseNotes | null {
  if (!isRecord(document) || document.schema !== 1 || !Array.isArray(document.releases)) return null;
  if (!isChannel(document.channel)) return null;
  return { schema: 1, channel: document.channel, releases: document.releases.filter(isRelease) };
}

/**
 * Returns the release notes that are built into the page. The `current` entry always gets the version of the running
 * app.
 */
export function builtInReleases(document: unknown, runningVersion: string): Release[] {
  if (!isRecord(document)) return [];
  const { current, history } = document;
  const stamped = isRecord(current) && parseSemver(runningVersion) ? [{ ...current, version: runningVersion }] : [];
  return [...stamped, ...(Array.isArray(history) ? history : [])].filter(isRelease);
}

/**
 * Merges the built-in and the online release notes, newest first. Online notes replace built-in notes of the same
 * version.
 */
export function mergeReleases(builtIn: readonly Release[], online?: readonly Release[] | null): Release[] {
  const byVersion = new Map([...builtIn, ...(online ?? [])].map((release) => [release.version, release]));
  return [...byVersion.values()].sort((a, b) => compareSemver(b.version, a.version) ?? 0);
}

export function notesForLanguage(release: Release, language: string): NotesBlock {
  return release.notes[language] ?? release.notes[language.split('-')[0] ?? ''] ?? release.notes.en;
}

export function hasReleaseNotes(block: NotesBlock): boolean {
  return RELEASE_NOTE_SECTIONS.some((section) => block[section].length > 0);
}
