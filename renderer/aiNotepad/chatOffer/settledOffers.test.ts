// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { isChatOfferSettled, settleChatOffer } from './settledOffers';

test('remembers the last 300 notes that the user has posted to a chat or does not want to post', () => {
  // These are 301 notes, so 0 drops out. Settling 1 again moves it to the end, and adding 301 then
  // drops 2 instead.
  for (let id = 0; id <= 300; id += 1) settleChatOffer('7', id);
  settleChatOffer(7, 1);
  settleChatOffer(7, 301);
  expect([0, 1, 2, 301].map((id) => isChatOfferSettled('7', id))).toEqual([false, true, false, true]);
  expect([isChatOfferSettled('8', 1), isChatOfferSettled(null, 1)]).toEqual([false, false]);
  // Broken JSON counts as an empty list.
  localStorage.setItem('aiNotepad.chatOfferSettled', '{');
  expect(isChatOfferSettled('7', 1)).toBe(false);
});
