// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { appUpdateReducer, onlineChangelogLoaded } from './appUpdateSlice';
import { fileDownloadProgress, fileDownloadsReducer } from './fileDownloadsSlice';
import { incomingWebhooksReducer, webhookAdded, webhookRevoked } from './incomingWebhooksSlice';
import { mentionsSuggestionsReducer } from './mentionsSuggestionsReducer';

it('keeps a message’s downloads only while one of its files is under way', () => {
  // The third step names no file and must change nothing. A percentage of 0 takes a file out: step
  // four removes file 1 and leaves file 2 at 5, and step five removes the last file, so the entry
  // of message 7 goes as well.
  const steps = [
    { id: 7, fileId: 1, percent: 20 },
    { id: 7, fileId: 2, percent: 5 },
    { id: 7, fileId: '', percent: 50 },
    { id: 7, fileId: 1, percent: 0 },
    { id: 7, fileId: 2, percent: 0 },
  ];
  let state = fileDownloadsReducer(undefined, { type: 'start' });
  const seen = steps.map((step) => {
    state = fileDownloadsReducer(state, fileDownloadProgress(step));
    return state.byMessage;
  });
  expect(seen).toEqual([{ 7: { 1: 20 } }, { 7: { 1: 20, 2: 5 } }, { 7: { 1: 20, 2: 5 } }, { 7: { 2: 5 } }, {}]);
});

it('forgets a webhook’s address with the webhook', () => {
  const webhook = { id: 1, name: 'Build', urlHint: null, createdByName: null, createdAt: null, lastUsedAt: null };
  let state = incomingWebhooksReducer(undefined, webhookAdded({ webhook, url: 'https://secret' }));
  // Adding the same ID again must not list the webhook twice.
  state = incomingWebhooksReducer(state, webhookAdded({ webhook, url: 'https://other' }));
  expect(state.webhooks).toEqual([webhook]);
  // `created` must be null after the webhook is revoked, so that its address doesn't stay in the
  // store.
  expect(incomingWebhooksReducer(state, webhookRevoked(1))).toMatchObject({ webhooks: [], created: null });
});

it('keeps the online notes when a later load fails', () => {
  // An empty list is a successful load, unlike null, which reports a failure.
  const loaded = appUpdateReducer(undefined, onlineChangelogLoaded([]));
  // The status becomes `failed`, but the list from the first load stays.
  expect(appUpdateReducer(loaded, onlineChangelogLoaded(null)).whatsNew).toMatchObject({
    online: [],
    onlineStatus: 'failed',
  });
});

it('empties the mention box when it is hidden', () => {
  // Every field differs from its initial value, so any field that hiding left unchanged would fail
  // the comparison.
  const shown = { suggestions: [1], styles: { top: 5, left: 5 }, isShowSuggestions: true };
  const hidden = mentionsSuggestionsReducer(shown, { type: 'IS_SHOW_MENTIONS_SUGGESTIONS', isShow: false } as never);
  expect(hidden).toEqual({ suggestions: [], styles: { top: 0, left: 0 }, isShowSuggestions: false });
});
