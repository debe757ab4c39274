/*
 * Reads the server's preview of a member import into a checked structure with rows, counts, list
 * details, settings, photo and conversation. toMemberImportPreview is the entry point: it converts
 * the rows first and then derives the count of each status from the rows it kept. The small
 * converters return null for entries that can't be shown, and eachOf leaves those out of the
 * lists. Missing texts become empty strings and missing counts become 0, so that callers need few
 * null checks.
 */
import { absoluteUrl } from '../../foundation/addresses';
import type {
  ImportCandidate,
  ImportPerson,
  ImportPhoto,
  ImportRow,
  ImportRowStatus,
  MemberImportPreview,
} from './records';
import { toPermissionCodes } from './toPermissionCodes';
import { eachOf, exactFlag, isPayload, numberOrNull, oneOf, payloadOrEmpty, trimmedText } from './valueRules';

/** Size limit for a list of people, as a file or as text. */
export const MAX_MEMBER_IMPORT_FILE_BYTES = 2 * 1024 * 1024;

/**
 * A row with any other status is dropped by toRow, so a new status must be added here before it
 * can appear.
 */
const ROW_STATUSES = ['ready', 'pick', 'not_found', 'unavailable'] as const;
const DEFAULT_GROUP_LIMIT = 20;

/**
 * Negative and unreadable values become 0, and fractions are rounded down: -3 gives 0 and 2.7
 * gives 2.
 */
const toCount = (value: unknown): number => Math.floor(Math.max(numberOrNull(value) ?? 0, 0));

function toPerson(value: unknown): ImportPerson | null {
  const person = payloadOrEmpty(value);
  const id = numberOrNull(person.id);
  // The ID must be positive. Without one there is no person at all, even if a name was sent.
  return id && id > 0 ? { id, name: trimmedText(person.name), detail: trimmedText(person.detail) } : null;
}

function toCandidate(value: unknown): ImportCandidate | null {
  const person = toPerson(value);
  const candidate = payloadOrEmpty(value);
  // The && passes on the null from toPerson, so a candidate without a valid ID is dropped. A
  // candidate counts as available unless the server says exactly false.
  return (
    person && {
      ...person,
      available: candidate.available !== false,
      reasonCode: trimmedText(candidate.reason_code) || null,
      reason: trimmedText(candidate.reason),
      hinted: exactFlag(candidate.hinted),
    }
  );
}

function toRow(value: unknown, position: number): ImportRow | null {
  const row = payloadOrEmpty(value);
  const status = oneOf(ROW_STATUSES, row.status);
  const person = toPerson(row.person);
  // A ready row must name its person. The other statuses may have none, because nobody has been
  // matched or chosen yet.
  if (!status || (status === 'ready' && !person)) return null;
  const given = payloadOrEmpty(row.given);
  // If the server sends no index, the position that eachOf passes in takes its place. An index of
  // 0 is kept, because ?? replaces only null and undefined.
  return {
    index: numberOrNull(row.index) ?? position,
    status,
    given: {
      name: trimmedText(given.name),
      email: trimmedText(given.email),
      employeeId: trimmedText(given.employee_id),
      list: trimmedText(given.list),
    },
    person,
    reasonCode: trimmedText(row.reason_code) || null,
    reason: trimmedText(row.reason),
    candidates: eachOf(row.candidates, toCandidate),
  };
}

function toPhoto(value: unknown): ImportPhoto | null {
  const photo = payloadOrEmpty(value);
  const host = trimmedText(photo.host);
  const signedId = trimmedText(photo.signed_id);
  const reason = trimmedText(photo.reason);
  // A photo can be used only with its signed ID. Without one, a ready photo falls through to the
  // null at the end.
  if (photo.status === 'ready' && signedId) {
    // The address is made absolute before its scheme is tested, so that a path can pass too. If
    // the result isn't HTTP or HTTPS, only the address is emptied: the photo stays ready, because
    // signedId identifies it.
    const url = absoluteUrl(trimmedText(photo.url));
    const looksDefault = exactFlag(photo.looks_default);
    return { status: 'ready', signedId, url: /^https?:\/\//i.test(url) ? url : '', host, looksDefault, reason: '' };
  }
  // A failure is reported only if there is a reason to show. Otherwise the result is the same as
  // for no photo.
  if (photo.status === 'failed' && reason) {
    return { status: 'failed', signedId: '', url: '', host, looksDefault: false, reason };
  }
  return null;
}

function toSettings(value: unknown): MemberImportPreview['settings'] {
  if (!isPayload(value)) return null;
  return {
    carried: eachOf(value.carried, (entry) => {
      // The key may be empty, but an entry without a setting or without a choice is dropped.
      const { key, setting, choice } = payloadOrEmpty(entry);
      const carried = { key: trimmedText(key), setting: trimmedText(setting), choice: trimmedText(choice) };
      return carried.setting && carried.choice ? carried : null;
    }),
    notCarried: eachOf(value.not_carried, (entry) => {
      // The field is renamed because value already names the parameter of toSettings. Here, either
      // a label or a value is enough to keep the entry, and the reason may be empty.
      const { label, value: choice, reason } = payloadOrEmpty(entry);
      const left = { label: trimmedText(label), value: trimmedText(choice), reason: trimmedText(reason) };
      return left.label || left.value ? left : null;
    }),
    values: toPermissionCodes(value.values),
  };
}

/** Reads the preview of a member import. Null when the response has no rows. */
export function toMemberImportPreview(response: unknown): MemberImportPreview | null {
  // An empty array of rows is still a valid preview. Only a missing or malformed one gives null.
  if (!isPayload(response) || !Array.isArray(response.rows)) return null;
  const rows = eachOf(response.rows, toRow);
  // Counts the converted rows rather than trusting numbers from the response, so that the counts
  // match the rows on display. If one of five rows has an unknown status, the four status counts
  // add up to 4.
  const countOf = (status: ImportRowStatus) => rows.filter((row) => row.status === status).length;
  const counts = payloadOrEmpty(response.counts);
  const list = payloadOrEmpty(response.list);
  const conversation = payloadOrEmpty(response.conversation);
  // For found and groupMemberLimit, a 0 from the server counts as missing: they fall back to the
  // number of kept rows and to DEFAULT_GROUP_LIMIT. An unknown visibility or room type becomes an
  // empty string, and any value of for except 'room' means 'new'.
  return {
    rows,
    counts: {
      ready: countOf('ready'),
      pick: countOf('pick'),
      notFound: countOf('not_found'),
      unavailable: countOf('unavailable'),
      duplicates: toCount(counts.duplicates),
      found: toCount(counts.found) || rows.length,
    },
    truncated: exactFlag(response.truncated),
    maxPeople: toCount(response.max_people),
    lists: eachOf(response.lists, (entry) => {
      // A list without a name is dropped, even if it has a count.
      const { name, count } = payloadOrEmpty(entry);
      return trimmedText(name) ? { name: trimmedText(name), count: toCount(count) } : null;
    }),
    list: {
      name: trimmedText(list.name),
      channelName: trimmedText(list.channel_name),
      channelNameError: trimmedText(list.channel_name_error),
      description: trimmedText(list.description),
      visibility: oneOf(['public', 'private'], trimmedText(list.visibility)) ?? '',
      source: trimmedText(list.source),
      copiedFrom: trimmedText(list.copied_from),
    },
    settings: toSettings(response.settings),
    photo: toPhoto(response.photo),
    conversation: {
      for: conversation.for === 'room' ? 'room' : 'new',
      groupMemberLimit: toCount(conversation.group_member_limit) || DEFAULT_GROUP_LIMIT,
      canCreateChannels: exactFlag(conversation.can_create_channels),
      roomType: oneOf(['group', 'channel'], conversation.room_type) ?? '',
      memberCount: toCount(conversation.member_count),
    },
  };
}
