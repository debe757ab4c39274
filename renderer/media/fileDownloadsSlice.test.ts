// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { fileDownloadProgress, fileDownloadsReducer } from './fileDownloadsSlice';

it('lists the downloads of a message only while at least one of them is running', () => {
  const steps = [
    { id: 7, fileId: 1, percent: 20 },
    { id: 7, fileId: 2, percent: 5 },
    { id: 7, fileId: '', percent: 50 },
    { id: 7, fileId: 1, percent: 0 },
    { id: 7, fileId: 2, percent: 0 },
  ];
  // The reducer doesn't handle this action type, so the call just yields the initial state.
  let state = fileDownloadsReducer(undefined, { type: 'start' });
  const seen = steps.map((step) => {
    state = fileDownloadsReducer(state, fileDownloadProgress(step));
    return state.byMessage;
  });
  // The third step changes nothing. A percent of 0 removes its file, and removing the last file
  // also removes message 7, which leaves an empty object.
  expect(seen).toEqual([{ 7: { 1: 20 } }, { 7: { 1: 20, 2: 5 } }, { 7: { 1: 20, 2: 5 } }, { 7: { 2: 5 } }, {}]);
});
