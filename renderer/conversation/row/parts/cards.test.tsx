// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../../../foundation/testing/pageForTest';
import type { Escalation, Poll, VoiceTranscript } from '../../../server/chatAdapters/records';
import { EscalationNote } from './EscalationNote';
import { PollCard } from './PollCard';
import { VoiceTranscriptCard } from './VoiceTranscriptCard';

/**
 * Two people cast three votes, so shares of the votes and shares of the voters give different
 * percentages.
 */
const poll = {
  options: [
    { text: 'Pizza', votes: 2 },
    { text: 'Salad', votes: 1 },
  ],
  totalVotes: 3,
  voterCount: 2,
  myVotes: [0],
  closed: false,
  allowMultiple: false,
} as unknown as Poll;

async function draw(view: React.ReactNode) {
  await pageForTest()(<main>{view}</main>);
  // Some tests draw more than once, so the last `main` is taken as the newest page.
  return [...document.querySelectorAll('main')].at(-1) as HTMLElement;
}

/**
 * Closing is allowed throughout, so an open poll has a button for it after the options.
 */
async function drawPoll(changes: Partial<Poll>, canVote = true) {
  const onVote = vi.fn();
  const props = { canVote, canClose: true, busy: false, error: null, onVote, onClose: () => {} };
  const page = await draw(<PollCard poll={{ ...poll, ...changes }} {...props} />);
  const bars = [...page.querySelectorAll<HTMLElement>('.chat-poll__bar')].map(({ style }) => style.width);
  return { page, onVote, bars, buttons: [...page.querySelectorAll('button')] };
}

it('shows the share of votes for each poll option, and lets the user vote', async () => {
  const { page, onVote, bars, buttons } = await drawPoll({});
  // Here the share is taken of the 3 votes: 2 of 3 make 67%, and 1 of 3 makes 33%.
  expect(bars).toEqual(['67%', '33%']);
  // The null belongs to "Close poll", which isn't a toggle.
  expect(buttons.map((button) => button.getAttribute('aria-pressed'))).toEqual(['true', 'false', null]);
  expect(page.textContent).toContain('Pizza, 2 votes, your vote');
  await act(async () => buttons[1]?.click());
  expect(onVote.mock.calls).toEqual([[1]]);
  // With several answers allowed, the share is taken of the 2 voters instead: 2 of 2 make 100%,
  // and 1 of 2 makes 50%. The bars can therefore add up to more than 100%.
  expect((await drawPoll({ allowMultiple: true })).bars).toEqual(['100%', '50%']);
});

it("doesn't let the user vote if a poll is closed or the user has no right to vote in it", async () => {
  const { page, buttons } = await drawPoll({ closed: true });
  // A closed poll has no buttons although `canClose` is true, since it can't be closed twice.
  expect([page.textContent?.startsWith('Poll · Closed'), buttons]).toEqual([true, []]);
  // Without the right to vote, the options are no longer buttons, but the right to close remains.
  expect((await drawPoll({}, false)).buttons.map(({ textContent }) => textContent)).toEqual(['Close poll']);
});

it.each<[Partial<VoiceTranscript>, string]>([
  [{ status: 'completed', text: 'Hello' }, 'Hello'],
  [{ status: 'failed', error: 'Too noisy' }, 'Too noisy'],
  [{ status: 'failed' }, 'Transcript unavailable'],
  [{ status: 'pending' }, 'Transcribing…'],
])('when the transcript of a voice message is %o, shows "%s"', async (transcript, text) => {
  expect((await draw(<VoiceTranscriptCard transcript={transcript as VoiceTranscript} />)).textContent).toBe(text);
});

it('lets the sender change who is notified about an unconfirmed important message, but only while the server allows this', async () => {
  const note = { state: 'pending', backupName: 'Ann Lee', canCancel: true } as Escalation;
  const buttons = async (canCancel: boolean) => {
    const page = await draw(
      <EscalationNote note={{ ...note, canCancel }} busy={false} onChange={() => {}} onRemove={() => {}} />,
    );
    return [...page.querySelectorAll('button')].map(({ textContent }) => textContent);
  };
  // The status text isn't compared here, only the buttons, which disappear together. The label
  // uses just the first name of "Ann Lee".
  expect([await buttons(true), await buttons(false)]).toEqual([['Change', "Don't tell Ann"], []]);
});
