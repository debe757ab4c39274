/*
 * Checks which keys `mediaKeysToEvict` chooses for a cache of 102 pictures and one avatar, with
 * and without pinned keys and custom limits.
 */
import { expect, it } from 'vitest';
import { mediaKeysToEvict } from './setMediaCacheData';

/**
 * The keys are inserted in order, so `p0` is the oldest.
 */
const pictures = (count: number) =>
  Object.fromEntries(Array.from({ length: count }, (_, index) => [`p${index}`, `blob:${index}`]));

it('when the cache is full, removes the oldest images that are not on screen', () => {
  // Two pictures have to go by default, which leaves 100.
  const cache = { ...pictures(102), avatar: 'data:image/png;base64,x' };
  expect(mediaKeysToEvict(cache)).toEqual(['p0', 'p1']);
  // A pinned picture is skipped, and the next oldest one goes in its place.
  expect(mediaKeysToEvict(cache, { isPinned: (key) => key === 'p0' })).toEqual(['p1', 'p2']);
  expect(mediaKeysToEvict(cache, { isPinned: () => true })).toEqual([]);
  expect(mediaKeysToEvict(cache, { maxPictures: 200, maxAvatars: 0 })).toEqual(['avatar']);
});
