import { MINUTE_MS } from '../../../common/durations';
import { isWithin } from '../../../common/isWithin';
import { log } from '../../foundation/log/log';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { isRefused } from '../../server/lostResponses/outcomeOfChange';
import { isPositiveInteger, sessionTokenOf } from '../recorderChecks';
import { selectRecorderChatCard } from '../recorderSelectors';
import { type ChatCardEntry, chatCardLoaded, chatCardLoading, chatCardUnavailable } from '../recorderSlice';
import { recorderService } from '../service/recorderService';

const chatCardFetchesInFlight = new Set<number>();
atSessionEnd(() => chatCardFetchesInFlight.clear());

const isGone = ({ deleted, status }: { deleted?: boolean; status: string }) =>
  deleted === true || status === 'failed' || status === 'deleted';

const GOOD_FOR_MS = 5 * MINUTE_MS;

/**
 * True while the loaded recording counts as up to date. For a screenshot, this ends after `GOOD_FOR_MS`, because no
 * event reports that somebody has edited it.
 */
const isLasting = ({ recording, readAt }: ChatCardEntry) =>
  recording?.status === 'ready' && (recording.kind === 'video' || isWithin(GOOD_FOR_MS, readAt));

/**
 * Loads a recording for its card in a message. With `force`, a recording that is complete or unavailable is loaded
 * again.
 */
export const loadRecorderChatCardAsync =
  (recordingId: number, { force = false } = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const token = sessionTokenOf(getState);
    if (!token || !isPositiveInteger(recordingId) || chatCardFetchesInFlight.has(recordingId)) return;
    const card = selectRecorderChatCard(getState(), recordingId);
    if (!force && card && (card.status === 'none' || isLasting(card))) return;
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
      // The card gives up only when the server refuses to return the recording. After any other error, such as a lost
      // connection, the card tries again.
      if (stillSignedIn() && isRefused(failure)) dispatch(chatCardUnavailable(recordingId));
    } finally {
      if (stillSignedIn()) chatCardFetchesInFlight.delete(recordingId);
    }
  };
