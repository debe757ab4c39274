import { ListTree } from 'lucide-react';
import { useDispatch, useSelector } from 'react-redux';
import { ActionsDropdownItem } from '../../foundation/controls/ActionsDropdown';
import { Icon } from '../../foundation/controls/Icon';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import type { Chat } from '../../server/chatAdapters/records';
import { HintedLabel } from './HintedLabel';
import { summarizeForAllAsync } from './summarizeForAllAsync';

/**
 * Menu entry to summarise a chat for everyone in it. Used when the company has no private assistant panel next to
 * chats.
 */
export function AskAiSummarizeRoomMenuItem({ chat: { teamId } }: { chat: Chat }) {
  const dispatch = useDispatch<AppDispatch>();
  const isOffered = useSelector(({ askAi }: RootState) => askAi.summariesEnabled);
  if (!isOffered || !teamId) return null;
  return (
    <ActionsDropdownItem
      icon={<Icon icon={ListTree} />}
      label={<HintedLabel labelKey="ask_ai_summarize_room" hintKey="ask_ai_summarize_room_hint" />}
      testId="menu-ask-ai-summarize"
      onClick={() => void dispatch(summarizeForAllAsync(teamId))}
    />
  );
}
