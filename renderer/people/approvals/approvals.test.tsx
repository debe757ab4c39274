// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { addMessages } from '../../conversation/store/messageUpdates';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import * as toasts from '../../foundation/utils/showToast';
import { announce } from '../../realtime/featureHooks';
import type { Card } from '../../server/chatAdapters/records';
import { aMessage } from '../../server/chatAdapters/testRecords';
import { toCard } from '../../server/chatAdapters/toCard';
import { chatService } from '../../server/chatService/chatService';
import { ApprovalCard } from './ApprovalCard';
import { ApprovalCardPeople } from './ApprovalCardPeople';
import { approvalCardStatusLabel } from './approvalCardStatusLabel';
import { decideCardAsync } from './decideCardAsync';
import '../joinRealtime';

/**
 * One store is shared by all tests here, so each test depends on the reset in `beforeEach`.
 */
const { dispatch, getState } = store;
const ann = { id: 8, name: 'Ann' };
/**
 * Passes server-style fields through `toCard`, so the tests cover that conversion as well. The ID
 * is 3 unless the payload sets another.
 */
const cardOf = (payload: object) => toCard({ id: 3, ...payload }) as Card;
/**
 * A function, so that each call reads the current state instead of an old snapshot.
 */
const stored = () => getState().messages.byId.get('m')?.card;
/**
 * These IDs match the message added before each test. With others, the answer would find no
 * message to update.
 */
const decide = () => dispatch(decideCardAsync({ roomId: 5, serverId: 77, cardId: 3, verdict: 'approve' }));

beforeEach(() => {
  dispatch({ type: 'navigation/resetStates' });
  // User 7 is also the `meId` passed in the tests below.
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  dispatch(addMessages({ m: aMessage({ id: 'm', serverId: 77, teamId: 5, card: cardOf({}) }) }));
});

// The place appears only for cards that are gone. A decision by user 7 reads "by you, from your
// Inbox" whatever name was sent, while Ann's reads "from their Inbox".
it.each<[object, string]>([
  [{ status: 'pending' }, ''],
  [{ status: 'approved', decided_by: ann }, 'Approved by Ann'],
  [{ status: 'rejected' }, 'Declined'],
  [
    { status: 'gone', outcome: 'approved', decided_by: { id: 7, name: 'Me' }, decided_via: 'inbox' },
    'Approved by you, from your Inbox',
  ],
  [{ status: 'gone', outcome: 'rejected', decided_by: ann, decided_via: 'inbox' }, 'Declined by Ann, from their Inbox'],
  [{ status: 'gone' }, 'Already handled — this is no longer waiting on you.'],
  [
    { status: 'done', kind: 'open_shift', decided_by: ann, pending_approval: true },
    'Claimed by Ann · waiting for approval',
  ],
  [{ status: 'done', kind: 'app_event', decided_by: ann }, 'Acknowledged by Ann'],
])('shows the outcome of the approval card %o', (payload, text) => {
  expect(approvalCardStatusLabel(cardOf(payload), 7)).toBe(text);
});

// Each case gives the payload, the expected buttons in order, and the verdict that the first
// button sends. In the first case `can_act` adds no third button, because the card is decided by
// approving or declining. In the last, the link to another website is not offered, so no button is
// left although `act_needs_app` is set.
it.each<[object, string[], string | undefined]>([
  [{ can_approve: true, can_reject: true, can_act: true }, ['Approve', 'Decline'], 'approve'],
  [
    { kind: 'notice', can_act: true, row: { deep_link: '/a', deep_link_label: 'Open' } },
    ['Mark as seen', 'Open'],
    'seen',
  ],
  [{ kind: 'open_shift', can_act: true }, ['Claim shift'], 'claim'],
  [
    { decline_needs_reason: true, can_approve: true, row: { deep_link: '/a' } },
    ['Approve', 'Open to decline', 'Open'],
    'approve',
  ],
  [{ act_needs_app: true, row: { deep_link: 'https://elsewhere.example' } }, [], undefined],
])('for the approval card %o, shows the buttons %j', async (payload, labels, verdict) => {
  const onDecide = vi.fn();
  const card = (
    <ApprovalCard
      card={cardOf(payload)}
      meId={7}
      postedAt={null}
      busy={false}
      error={null}
      onDecide={onDecide}
      onOpen={() => {}}
    />
  );
  await pageForTest()(card);
  const buttons = [...document.querySelectorAll<HTMLButtonElement>('[data-card-id] button')];
  expect(buttons.map(({ textContent }) => textContent)).toEqual(labels);
  // The optional call covers the case without buttons, where `onDecide` stays uncalled and the
  // verdict is undefined.
  await act(async () => buttons[0]?.click());
  expect(onDecide.mock.calls[0]?.[0]).toBe(verdict);
});

it('shows the new image of an approval card after its previous image could not be loaded', async () => {
  const show = pageForTest();
  const cardWith = (image: string) => (
    <ApprovalCardPeople card={cardOf({ row: { image_url: `https://acme.example/${image}` } })} />
  );
  const image = () => document.querySelector('img');
  await show(cardWith('old.png'));
  // The failure is triggered by hand, because jsdom does not load images by default.
  await act(async () => image()?.dispatchEvent(new Event('error')));
  expect(image()).toBeNull();
  await show(cardWith('new.png'));
  expect(image()?.src).toBe('https://acme.example/new.png');
});

it('when another user has already decided about an approval card, shows their decision instead of an error', async () => {
  const toast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
  // The refusal carries the current card, so the decision can be shown without loading the message
  // again.
  const refusal = { error: { message: 'Ann was faster.' }, card: { id: 3, status: 'approved', decided_by: ann } };
  vi.spyOn(chatService, 'decideCard').mockRejectedValue(refusal);
  // False although the card is now decided, because the result only tells whether this user's own
  // decision was accepted.
  expect(await decide()).toBe(false);
  // The stored card is no longer pending, so the reason goes to a toast and no error is kept on
  // the card.
  expect([stored()?.status, getState().approvalCards.errors]).toEqual(['approved', {}]);
  expect(toast).toHaveBeenCalledWith('Ann was faster.', 'info');
});

it('keeps the error on an approval card until a decision from another device arrives', async () => {
  // This failure brings neither a card nor a reason, which is why the general error text is
  // expected below.
  const request = vi.spyOn(chatService, 'decideCard').mockRejectedValue({ status: 500 });
  // Both calls start before either has finished. The first marks the card as busy before it waits
  // for the server, so the second returns false without a request.
  expect(await Promise.all([decide(), decide()])).toEqual([false, false]);
  expect(request).toHaveBeenCalledTimes(1);
  // The card must be free again after a failure, or the user could not retry.
  expect(getState().approvalCards).toMatchObject({
    busy: [],
    errors: { 3: 'That could not be decided. Please try again.' },
  });
  // The update names the same room and message. Its status is not pending, so the error goes away
  // together with the buttons.
  dispatch(announce('cardChanged', { roomId: 5, serverId: 77, card: { id: 3, status: 'rejected' } }));
  expect([stored()?.status, getState().approvalCards.errors]).toEqual(['rejected', {}]);
});
