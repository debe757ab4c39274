/*
 * Turns form answers and the state of the app into values for a report, and checks what the user
 * typed or picked. The draft logic takes its email check, file rules and automatic choices from
 * here; other functions build the title and the server fields, or redact captured errors. Nothing
 * is stored between calls: the current page, the feature flags and the time are read anew whenever
 * they are needed.
 */
import dayjs from 'dayjs';
import { cutText } from '../../common/cutText';
import { redactSecrets } from '../../common/redactSecrets';
import type { getCapturedErrors } from '../foundation/errorCapture';
import { AppNav } from '../foundation/session/AppNav';
import {
  attachmentByteLimit,
  type ReportAnswers,
  type ReportKind,
  reportKindById,
  videoByteLimit,
} from './reportTables';

/**
 * Covers only the user's text; the prefix and the ellipsis are added on top.
 */
const TITLE_LIMIT = 200;

/** Converts the answers to the server's field names. Empty answers are left out. */
export function reportIssueFields(kind: ReportKind, answers: ReportAnswers): Record<string, string> {
  // Picks the set of one kind, so answers left over from another kind aren't sent, such as an
  // importance chosen before switching to a question.
  const fields = {
    problem: { 'bug-severity': answers.severity, 'bug-frequency': answers.frequency },
    question: { 'question-tried': answers.tried },
    idea: {
      'feature-type': answers.ideaType,
      'feature-priority': answers.importance,
      'feature-users': answers.audience,
    },
  }[kind];
  const trimmed = Object.entries(fields).map(([name, value]) => [name, value.trim()] as const);
  return Object.fromEntries(trimmed.filter(([, value]) => value));
}

/**
 * Ignores spaces around the address but doesn't remove them from the caller's text, so trim it
 * before sending.
 */
export const isEmailAddress = (text: string): boolean => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text.trim());

export function reportIssueTitle(label: string, summary: string, description: string): string {
  const text = (summary.trim() ? summary : description).replace(/\s+/g, ' ').trim();
  const shown = text.length > TITLE_LIMIT ? `${cutText(text, TITLE_LIMIT)}…` : text;
  return shown ? `Desktop ${label}: ${shown}` : `Desktop ${label}`;
}

type CapturedErrors = ReturnType<typeof getCapturedErrors>;

/**
 * Works on copies, so the captured entries stay unchanged. A missing list becomes an empty one,
 * which lets a partial input still give complete lists.
 */
const withoutSecrets = <Entry extends object>(entries: readonly Entry[] = []): Entry[] =>
  entries.map((entry) => {
    const fields = Object.entries(entry).map(([name, value]) => [
      name,
      typeof value === 'string' ? redactSecrets(value) : value,
    ]);
    return Object.fromEntries(fields);
  });

export const sanitizeRecentErrors = (errors: Partial<CapturedErrors>): CapturedErrors => ({
  consoleErrors: withoutSecrets(errors.consoleErrors),
  jsErrors: withoutSecrets(errors.jsErrors),
  networkErrors: withoutSecrets(errors.networkErrors),
  unhandledPromiseRejections: withoutSecrets(errors.unhandledPromiseRejections),
});

/** Returns an address with its scheme, for example https://acme.example for acme.example. Null when it is invalid. */
export function normalizeBaseUrl(text: string): string | null {
  const address = text.trim();
  const withScheme = /^https?:\/\//i.test(address) ? address : `https://${address}`;
  // Paths that begin with a slash are appended to the result, so it must not end with one.
  const base = withScheme.replace(/\/$/, '');
  return URL.canParse(base) ? base : null;
}

export const reportLogFileName = (extension: string): string =>
  `logs_${dayjs().format('YYYYMMDD_HHmmss')}.${extension}`;

export interface OpenContext {
  signedIn: boolean;
  /** True when the app has crashed within the last day. */
  recentCrash: boolean;
}

/**
 * A recent crash outranks a missing sign-in. The problem type is null when there is nothing to
 * suggest.
 */
export function defaultReportFlags(kind: ReportKind, { signedIn, recentCrash }: OpenContext) {
  const suggested = recentCrash ? 'crash' : 'login';
  return {
    includeLogs: reportKindById(kind).logsByDefault,
    includeScreenshot: !signedIn,
    problemType: kind === 'problem' && (recentCrash || !signedIn) ? suggested : null,
  };
}

/**
 * The text types must match to the end, the others only by their beginning, such as `image/`. An
 * empty type matches nothing.
 */
const allowedTypes =
  /^(?:text\/plain$|text\/csv$|image\/|video\/|application\/(?:pdf|msword|vnd\.openxmlformats-officedocument))/i;

export const isAllowedAttachmentType = (type: string): boolean => allowedTypes.test(type);
export const maxAttachmentBytes = (type: string): number =>
  /^video\//i.test(type) ? videoByteLimit : attachmentByteLimit;

/**
 * An empty string counts as missing, so callers need only one check.
 */
export function stringField(record: object | null | undefined, name: string): string | null {
  const value = (record as Record<string, unknown> | null | undefined)?.[name];
  return typeof value === 'string' && value ? value : null;
}

/**
 * `#/home` gives `/home`, and an address without a hash gives `/`.
 */
export const currentSurface = (): string => location.hash.slice(1) || '/';

export function featureFlagList(): string[] {
  const { useAiNotepad, useClips } = AppNav.Get();
  return Object.entries({ useAiNotepad, useClips }).map(([name, isOn]) => `${name}=${isOn ? 'on' : 'off'}`);
}

export const localTimeZone = (): string => Intl.DateTimeFormat().resolvedOptions().timeZone ?? '';
