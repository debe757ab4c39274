const GROUP_MENTION = '](group:';
const PERSON_MENTION = '](mention:';

/**
 * Finds a mention of everybody, such as "@channel". Ignores email addresses, URLs and longer words, such as
 * "@channels".
 */
const BROADCAST = /(?<![\p{L}\p{N}_@./])@(?:channel|here|onshift)(?![\p{L}\p{N}_@-])/iu;

const numericId = (userId: unknown): number | null => {
  const isFilled = typeof userId === 'number' || (typeof userId === 'string' && userId.trim() !== '');
  return isFilled && Number.isFinite(Number(userId)) ? Number(userId) : null;
};

/**
 * True when the text mentions the user, a group or everybody. If the user's ID is unknown, a mention of any person
 * counts.
 */
export function mentionsMe(body: unknown, userId: unknown): boolean {
  if (typeof body !== 'string' || !body) return false;
  if (body.includes(GROUP_MENTION) || BROADCAST.test(body)) return true;
  const id = numericId(userId);
  return body.includes(id === null ? PERSON_MENTION : `${PERSON_MENTION}${id})`);
}

/** True when the text mentions all members of a channel, and not only a group or the people on shift. */
export const mentionsAllMembers = (body: unknown): boolean =>
  typeof body === 'string' && BROADCAST.test(body) && !/@onshift/i.test(body);

/** True when the text mentions the user personally, and not only a group or everybody. */
export function mentionsMeDirectly(body: unknown, userId: unknown): boolean {
  const id = numericId(userId);
  return typeof body === 'string' && id !== null && body.includes(`${PERSON_MENTION}${id})`);
}
