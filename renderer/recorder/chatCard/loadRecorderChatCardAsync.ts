import { log } from '../../foundation/log/log';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { isRefused } from '../../server/lostAnswers/fateOf';
import { isPositiveInteger, sessionTokenOf } from '../recorderChecks';
import { selectRecorderChatCard } from '../recorderSelectors';
import { chatCardLoaded, chatCardLoading, chatCardUnavailable } from '../recorderSlice';
import { recorderService } from '../service/recorderService';

const chatCardFetchesInFlight = new Set<number>();
atSessionEnd(() => chatCardFetchesInFlight.clear());

const isGone = ({ deleted, status }: { deleted?: boolean; status: string }) =>
  deleted === true || status === 'failed' || status === 'deleted';

/** Reads a recording that messages show; once it is ready or gone, only with `force`. */
export const loadRecorderChatCardAsync =
  (recordingId: number, { force = false } = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const token = sessionTokenOf(getState);
    if (!token || !isPositiveInteger(recordingId) || chatCardFetchesInFlight.has(recordingId)) return;
    const card = selectRecorderChatCard(getState(), recordingId);
    if (!force && (card?.status === 'none' || card?.recording?.status === 'ready')) return;
    const stillSignedIn = whileSignedIn(getState);
    chatCardFetchesInFlight.add(recordingId);
    dispatch(chatCardLoading(recordingId));
    try {
      const recording = await recorderService.getRecording(token, recordingId);
      if (!stillSignedIn()) return;
      dispatch(
        isGone(recording) ? chatCardUnavailable(recordingId) : chatCardLoaded({ recording, readAt: Date.now() }),
      );
    } catch (failure) {
      log.warn('[recorder/chatCard]', failure);
      // After a lost connection, or a word of patience, the card asks again by itself.
      if (stillSignedIn() && isRefused(failure)) dispatch(chatCardUnavailable(recordingId));
    } finally {
      if (stillSignedIn()) chatCardFetchesInFlight.delete(recordingId);
    }
  };
