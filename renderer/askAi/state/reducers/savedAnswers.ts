/*
 * Tracks saved answers and the proposed actions that are being resolved. A saved answer can be in
 * two places, the paged list `rows` and the `marks` of its conversation, and `askAiSavedChanged`
 * updates both so that they agree.
 */
import type { PayloadAction } from '@reduxjs/toolkit';
import type { SavedAnswerRow } from '../../service/savedAnswers';
import { type AskAiState, putLast } from '../askAiState';

/**
 * Compares by ID, because the same answer can arrive as a different object.
 */
const without = (rows: readonly SavedAnswerRow[], row: SavedAnswerRow) => rows.filter(({ id }) => id !== row.id);

type LoadedPage = PayloadAction<{ rows: SavedAnswerRow[]; nextBefore: number | null; more: boolean }>;

export const savedAnswerReducers = {
  askAiActionResolveStarted(
    { resolvingActionIds }: AskAiState,
    { payload }: PayloadAction<{ actionRequestId: string }>,
  ) {
    resolvingActionIds[payload.actionRequestId] = true;
  },
  askAiActionResolveFinished(
    { resolvingActionIds }: AskAiState,
    { payload }: PayloadAction<{ actionRequestId: string }>,
  ) {
    delete resolvingActionIds[payload.actionRequestId];
  },

  askAiSavedLoading({ savedAnswers }: AskAiState) {
    savedAnswers.status = 'loading';
    savedAnswers.error = null;
  },
  askAiSavedLoaded({ savedAnswers }: AskAiState, { payload: { rows, nextBefore, more } }: LoadedPage) {
    // Stays empty for a first page. Otherwise the new rows that were already in the old list would
    // be left out, although that list is being replaced.
    const known = new Set(more ? savedAnswers.rows.map(({ id }) => id) : []);
    // Pages can overlap: with rows 9 and 8 loaded, a further page of 8 and 7 gives 9, 8, 7.
    savedAnswers.rows = [...(more ? savedAnswers.rows : []), ...rows.filter(({ id }) => !known.has(id))];
    Object.assign(savedAnswers, { nextBefore, status: 'loaded', error: null });
  },
  askAiSavedFailed({ savedAnswers }: AskAiState, { payload }: PayloadAction<string>) {
    savedAnswers.status = 'error';
    savedAnswers.error = payload;
  },
  askAiSavedMarksLoaded(
    { savedAnswers }: AskAiState,
    { payload }: PayloadAction<{ conversationId: string; rows: SavedAnswerRow[] }>,
  ) {
    savedAnswers.marks[payload.conversationId] = payload.rows;
  },
  askAiSavedChanged(
    { savedAnswers }: AskAiState,
    { payload: { row, saved } }: PayloadAction<{ row: SavedAnswerRow; saved: boolean }>,
  ) {
    const { marks } = savedAnswers;
    // Removing the row first means that saving an answer again moves it to the top instead of
    // listing it twice.
    savedAnswers.rows = [...(saved ? [row] : []), ...without(savedAnswers.rows, row)];
    for (const [key, rows] of Object.entries(marks)) marks[key] = without(rows, row);
    const home = row.conversation_id;
    // An answer without a conversation ID appears only in the list. In `marks`, new rows go to the
    // end.
    if (saved && home) marks[home] = [...(marks[home] ?? []), row];
    savedAnswers.error = null;
  },
  askAiSavedBusy({ savedAnswers }: AskAiState, { payload }: PayloadAction<{ key: string; busy: boolean }>) {
    // Each key is listed at most once, so a single call with `busy` false is enough to release it.
    savedAnswers.busy = putLast(savedAnswers.busy, payload.key, payload.busy);
  },
};
