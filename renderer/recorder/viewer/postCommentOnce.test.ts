/*
 * Checks which idempotency keys postCommentOnce sends to a mocked service. A key must survive a
 * lost response, but must not be used again after a success or a refusal. Unsent comments are
 * remembered in the tested module across tests, so the tests use different texts.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { RecorderApiError } from '../service/RecorderApiError';
import { recorderService as service } from '../service/recorderService';
import { postCommentOnce } from './postCommentOnce';

const lost = new RecorderApiError('network_error', 'fetch failed');
const added = { id: 3, body: 'Nice' };
/**
 * The fourth argument of createComment is the idempotency key.
 */
const keys = () => vi.mocked(service.createComment).mock.calls.map((call) => call[3]);

beforeEach(() => {
  vi.restoreAllMocks();
  vi.useFakeTimers();
});

it('after a lost response, sends a comment again with the same idempotency key, so that it is posted only once', async () => {
  const create = vi.spyOn(service, 'createComment').mockRejectedValue(lost);
  // The rejection is caught at once and turned into a value. Otherwise it would count as unhandled
  // while the timers advance.
  const first = postCommentOnce('t', 5, { body: 'Nice', anchorSeconds: 4 }).catch((failure: unknown) => failure);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await first).toBe(lost);
  expect(create.mock.calls.length).toBeGreaterThan(1);

  create.mockResolvedValue(added as never);
  expect(await postCommentOnce('t', 5, { body: 'Nice', anchorSeconds: 9 })).toBe(added);
  // The retry was called with 9 but sends 4, the position of the first attempt.
  expect(create.mock.lastCall?.[2]).toEqual({ body: 'Nice', anchorSeconds: 4 });
  expect(new Set(keys()).size).toBe(1);

  // The success above has cleared the remembered comment, so the same text is now a new comment
  // with a second key.
  await postCommentOnce('t', 5, { body: 'Nice', anchorSeconds: 9 });
  expect(new Set(keys()).size).toBe(2);
});

it('uses a new idempotency key when the user sends a rejected comment again', async () => {
  const refused = new RecorderApiError('x', 'x', { status: 422 });
  vi.spyOn(service, 'createComment').mockRejectedValue(refused);
  for (const _ of [1, 2]) await expect(postCommentOnce('t', 5, { body: 'Again' })).rejects.toBe(refused);
  expect(new Set(keys()).size).toBe(2);
});
