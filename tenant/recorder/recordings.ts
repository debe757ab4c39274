/*
 * Holds the recorder's data for each company and decides who may open or edit a recording.
 * Recordings, comments, shares and links live in memory as plain objects, and other modules change
 * them in place. They refer to people by object, so access checks compare identity and not ids.
 * Recordings enter the store through `makeRecording`, and `findRecording` looks them up on behalf
 * of a person.
 */
import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import type { Person } from '../company/records';
import { refuse } from '../http/refuse';
import type { Blob } from './blobs';

export type Visibility = 'private' | 'company' | 'anyone';

export interface Comment {
  id: number;
  author: Person;
  text: string;
  at: number;
  anchorSeconds: number | null;
  /**
   * Null for a comment that starts a thread. A reply points to the comment object itself, and both
   * sit in the same flat list.
   */
  parent: Comment | null;
}

export interface Share {
  id: number;
  person: Person;
  permission: 'viewer' | 'editor';
}

export interface ShareLink {
  id: number;
  token: string;
  label: string | null;
  /** True for the link that was created automatically when the recording's visibility became "anyone". */
  auto: boolean;
  /**
   * A date as text, unlike `revokedAt`, which is a number of milliseconds. It has to be parsed
   * before it is compared with the current time.
   */
  expiresAt: string | null;
  revokedAt: number | null;
  hasPassword: boolean;
  requireEmail: boolean;
  allowDownload: boolean;
  maxViews: number | null;
  views: number;
}

export interface View {
  plays: number;
  furthestSeconds: number;
  at: number;
}

export interface Recording {
  id: number;
  kind: 'video' | 'screenshot';
  title: string;
  description: string;
  owner: Person;
  clientCaptureId: string | null;
  capturedAt: string;
  createdAt: number;
  /**
   * An upload passes through "processing" and ends as "ready" or "failed". Sample recordings start
   * in one of these two final states.
   */
  status: 'created' | 'processing' | 'ready' | 'failed';
  error: string | null;
  visibility: Visibility;
  allowDownload: boolean;
  callToAction: { label: string; url: string };
  /** The file that the client is uploading. Null when no upload is in progress. */
  expected: Blob | null;
  media: Blob | null;
  poster: Blob | null;
  annotations: Blob | null;
  size: { width: number; height: number } | null;
  seconds: number | null;
  summary: string | null;
  chapters: { start: number; title: string }[];
  transcript: { start: number; end: number; text: string }[];
  /**
   * Null unless the recording is deleted. The time counts as the start of the days that remain
   * until the purge.
   */
  deletedAt: number | null;
  /**
   * One entry for each person, so the size of the map is the number of unique viewers. Repeated
   * plays are added up inside the entry.
   */
  views: Map<Person, View>;
  comments: Comment[];
  shares: Share[];
  /**
   * Newest first, because `makeLink` inserts at the front.
   */
  links: ShareLink[];
}

export interface Preferences {
  visibility: Visibility;
  transcribe: boolean;
  notifyFirstView: boolean;
}

/** How the next uploads are processed. Only tests set this. */
interface ProcessingPlan {
  delayMs: number;
  failure: string | null;
  /**
   * The number of recordings that the plan still applies to. At 0 the plan stays stored but has no
   * effect.
   */
  left: number;
}

const FIRST_ID = 501;

/** Returns the id of a sample recording. `place` is its position in the sample data, counted from 1. */
export const seededRecordingId = (place: number): number => FIRST_ID + place - 1;

export const recorderOf = perCompany(() => ({
  recordings: new Map<number, Recording>(),
  preferences: new Map<Person, Preferences>(),
  plan: null as ProcessingPlan | null,
  lastId: FIRST_ID - 1,
}));

/** The ids of recordings are independent of the ids in chats. */
export function nextRecorderId(company: Company): number {
  const recorder = recorderOf(company);
  // The counter rises before it is returned, so the starting value 500 gives 501, which is
  // `FIRST_ID`. Comments, shares and links draw from the same counter.
  recorder.lastId += 1;
  return recorder.lastId;
}

/**
 * Returns the stored object and not a copy, so a change to the result is a change to the
 * preferences. The defaults are stored on the first call to make this true for new people as well.
 */
export function preferencesOf(company: Company, person: Person): Preferences {
  const { preferences } = recorderOf(company);
  const own = preferences.get(person) ?? { visibility: 'private', transcribe: true, notifyFirstView: true };
  preferences.set(person, own);
  return own;
}

type NewRecording = Pick<Recording, 'kind' | 'title' | 'owner'> & Partial<Recording>;

/**
 * Values in `given` come last and replace the defaults. The arrays and the map are created anew
 * for each call, so two recordings don't share comments or views by default.
 */
export function makeRecording(company: Company, given: NewRecording): Recording {
  const recording: Recording = {
    id: nextRecorderId(company),
    description: '',
    clientCaptureId: null,
    capturedAt: new Date(company.now()).toISOString(),
    createdAt: company.now(),
    status: 'created',
    error: null,
    visibility: 'private',
    allowDownload: true,
    callToAction: { label: '', url: '' },
    expected: null,
    media: null,
    poster: null,
    annotations: null,
    size: null,
    seconds: null,
    summary: null,
    chapters: [],
    transcript: [],
    deletedAt: null,
    views: new Map(),
    comments: [],
    shares: [],
    links: [],
    ...given,
  };
  recorderOf(company).recordings.set(recording.id, recording);
  return recording;
}

const shareOf = ({ shares }: Recording, person: Person) => shares.find((share) => share.person === person);

export const canEdit = (recording: Recording, person: Person): boolean =>
  recording.owner === person || shareOf(recording, person)?.permission === 'editor';

/** True when the recording appears in this person's library. A public link alone is not enough for that. */
export const isListedFor = (recording: Recording, person: Person): boolean =>
  recording.owner === person || recording.visibility === 'company' || isSharedWith(recording, person);

export const isSharedWith = (recording: Recording, person: Person): boolean => shareOf(recording, person) !== undefined;

/**
 * An unknown recording and one that this person may not open get the same refusal, so the answer
 * doesn't reveal which ids exist. A missing id becomes NaN and matches no entry. With visibility
 * "anyone" a person can open the recording here even though it isn't listed in their library.
 */
export function findRecording(company: Company, id: string | undefined, person: Person): Recording {
  const recording = recorderOf(company).recordings.get(Number(id));
  const isOpen = recording && (isListedFor(recording, person) || recording.visibility === 'anyone');
  return isOpen ? recording : refuse(404, 'recording_not_found', 'This recording is gone, or not for you.');
}
