import { ListTree } from 'lucide-react';
import { useDispatch, useSelector } from 'react-redux';
import { selectSessionId } from '../../auth/authSelectors';
import { ActionsDropdownItem } from '../../foundation/controls/ActionsDropdown';
import { Icon } from '../../foundation/controls/Icon';
import { log } from '../../foundation/log/log';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppDispatch, AppThunk, RootState } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { toServerRefusal } from '../../server/chatAdapters/failures';
import type { Chat } from '../../server/chatAdapters/records';
import { summarizeRoom } from '../service/chatOperations';
import { HintedLabel } from './HintedLabel';

const QUOTA_ERRORS: readonly unknown[] = ['rate_limited', 'budget_exhausted'];

/** The menu closes with the click, and may be opened again before the answer. */
const underWay = new Set<number>();
atSessionEnd(() => underWay.clear());

/** Has a summary written into the room, for everybody there. */
export const summarizeRoomAsync =
  (roomId: number): AppThunk<Promise<void>> =>
  async (_dispatch, getState) => {
    const token = selectSessionId(getState());
    if (!token || underWay.has(roomId)) return;
    const stillSignedIn = whileSignedIn(getState);
    underWay.add(roomId);
    try {
      await summarizeRoom(token, roomId);
      if (stillSignedIn()) showToast('ask_ai_summarize_started', 'success');
    } catch (failure) {
      if (!stillSignedIn()) return;
      if (QUOTA_ERRORS.includes(toServerRefusal(failure).code)) {
        showToast('ask_ai_summarize_room_rate_limited', 'info');
        return;
      }
      log.error('[AskAiSummarizeRoomMenuItem/summarize]', failure);
      showToast('ask_ai_summarize_failed', 'error');
    } finally {
      underWay.delete(roomId);
    }
  };

/** For companies that have no assistant beside their chats. */
export function AskAiSummarizeRoomMenuItem({ chat: { teamId } }: { chat: Chat }) {
  const dispatch = useDispatch<AppDispatch>();
  const isOffered = useSelector(({ askAi }: RootState) => askAi.summariesEnabled);
  if (!isOffered || !teamId) return null;
  return (
    <ActionsDropdownItem
      icon={<Icon icon={ListTree} />}
      label={<HintedLabel labelKey="ask_ai_summarize_room" hintKey="ask_ai_summarize_room_hint" />}
      testId="menu-ask-ai-summarize"
      onClick={() => void dispatch(summarizeRoomAsync(teamId))}
    />
  );
}
