const GROUP_MENTION = '](group:';
const PERSON_MENTION = '](mention:';

/** Not within an address, and not the beginning of a longer word. */
const BROADCAST = /(?<![\p{L}\p{N}_@./])@(?:channel|here|onshift)(?![\p{L}\p{N}_@-])/iu;

const numericId = (userId: unknown): number | null => {
  const isFilled = typeof userId === 'number' || (typeof userId === 'string' && userId.trim() !== '');
  return isFilled && Number.isFinite(Number(userId)) ? Number(userId) : null;
};

/** Names the person, a group, or everybody; when it isn't known who the person is, any mention counts. */
export function mentionsMe(body: unknown, userId: unknown): boolean {
  if (typeof body !== 'string' || !body) return false;
  if (body.includes(GROUP_MENTION) || BROADCAST.test(body)) return true;
  const id = numericId(userId);
  return body.includes(id === null ? PERSON_MENTION : `${PERSON_MENTION}${id})`);
}

/** Names the person themselves. */
export function mentionsMeDirectly(body: unknown, userId: unknown): boolean {
  const id = numericId(userId);
  return typeof body === 'string' && id !== null && body.includes(`${PERSON_MENTION}${id})`);
}
