// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { store } from '../../foundation/store/store';
import { selectSectionRevision } from '../notepadSelectors';
import { subscribeMeetingChannelAsync } from '../realtime/meetingChannel';
import type { ReviseOutcome } from '../records/sectionRecords';
import { aiNotepadService as service } from '../service/aiNotepadService';
import { signInToNotes } from '../testing/signInToNotes';
import { retryRevision, reviseSection } from './reviseSection';
import { sectionRevised } from './sectionRevised';

const { dispatch, getState } = store;
const revision = () => selectSectionRevision(getState(), 5, 'summary', null);
const accepted: ReviseOutcome = { kind: 'accepted', revisionId: '9', blockId: null };
/**
 * The ID is a number here but the text '9' in `accepted`. They match because `sectionRevised`
 * compares them as text.
 */
const event = (status: string) => ({ section: 'summary', revision_id: 9, status });

beforeEach(async () => {
  await signInToNotes();
  vi.spyOn(service, 'getArtifacts').mockResolvedValue(undefined);
});
afterEach(() => {
  vi.useRealTimers();
});

it('finishes a rewrite by the AI even if the push event with the result arrives before the response to the request', async () => {
  let respond: (outcome: ReviseOutcome) => void = () => {};
  // The request stays open until `respond` is called, so the test decides that the push event
  // comes first.
  vi.spyOn(service, 'reviseMeetingSection').mockReturnValue(
    new Promise((resolve) => {
      respond = resolve;
    }),
  );
  const revising = dispatch(reviseSection(5, 'summary', 'shorten'));
  await vi.waitFor(() => expect(revision()?.status).toBe('pending'));
  await dispatch(sectionRevised(5, event('applied')));
  // The revision has no ID yet, so the event was parked and has settled nothing.
  expect(revision()?.status).toBe('pending');
  respond(accepted);
  expect(await revising).toBe(true);
  // `reviseSection` doesn't wait for the replayed event to be handled, so the revision may still
  // be there for a moment after it returns.
  await vi.waitFor(() => expect(revision()).toBeNull());
});

it('does not rewrite a block a second time if the user retries twice', async () => {
  const revise = vi.spyOn(service, 'reviseMeetingSection').mockRejectedValue(new Error('down'));
  await dispatch(reviseSection(5, 'outline', 'shorten', null, { blockId: 'b' }));
  await Promise.all([dispatch(retryRevision(5, 'outline', 'b')), dispatch(retryRevision(5, 'outline', 'b'))]);
  // One call is the original request and the other is the first retry. The second retry finds the
  // block pending and sends nothing.
  expect(revise).toHaveBeenCalledTimes(2);
});

// The second value is the status left at the end: an applied rewrite leaves no revision, while a
// conflict stays.
it.each([
  ['applied', null],
  ['conflict', 'conflict'],
])(
  'if no push event reports the result of a rewrite by the AI, asks the server for the result: %s',
  async (status, left) => {
    vi.useFakeTimers();
    vi.spyOn(service, 'reviseMeetingSection').mockResolvedValue(accepted);
    const ask = vi
      .spyOn(service, 'getSectionRevision')
      .mockResolvedValue({ kind: 'status', revision: { revision_id: 9, status } });
    await dispatch(reviseSection(5, 'summary', 'shorten'));
    // The first check is due after 60 seconds when the channel isn't live: 59 seconds is just too
    // early, and 61 is just past it.
    await vi.advanceTimersByTimeAsync(59_000);
    expect(ask).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(2000);
    expect(revision()?.status ?? null).toBe(left);
  },
);

it('finishes a rewrite by the AI when the user returns to the note, even if its push event was missed', async () => {
  vi.spyOn(service, 'reviseMeetingSection').mockResolvedValue(accepted);
  const result = { kind: 'status', revision: { revision_id: 9, status: 'applied' } } as const;
  vi.spyOn(service, 'getSectionRevision').mockResolvedValue(result);
  await dispatch(reviseSection(5, 'summary', 'shorten'));
  // Real timers run here, so the check due after a minute can't be what ends the rewrite within
  // the short wait below.
  await dispatch(subscribeMeetingChannelAsync('5'));
  await vi.waitFor(() => expect(revision()).toBeNull());
});

it('when the user returns to the note, an older server without a status does not end a rewrite that has just begun', async () => {
  vi.useFakeTimers();
  vi.spyOn(service, 'reviseMeetingSection').mockResolvedValue(accepted);
  vi.spyOn(service, 'getSectionRevision').mockResolvedValue({ kind: 'unsupported' });
  // With no proposal in the history, the rewrite counts as applied once it is old enough. A
  // proposal with revision ID 9 would make it a conflict.
  vi.spyOn(service, 'getSectionVersions').mockResolvedValue({ meeting_id: 5, section: 'summary', versions: [] });
  await dispatch(reviseSection(5, 'summary', 'shorten'));
  await dispatch(subscribeMeetingChannelAsync('5'));
  await vi.advanceTimersByTimeAsync(1000);
  // A check on returning finds the rewrite younger than 60 seconds, so it only schedules another
  // one 15 seconds later.
  expect(revision()?.status).toBe('pending');
  // This brings the total to 76 seconds. Checks repeated every 15 seconds pass the 60-second limit
  // within that time, and the rewrite is then assumed to be applied.
  await vi.advanceTimersByTimeAsync(75_000);
  expect(revision()).toBeNull();
});
