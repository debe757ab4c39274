/*
 * Builds the assistant entries of a chat's menu from the features offered and the state of the
 * chat. When the panel next to chats is available, each entry dispatches a thunk that asks about
 * this room. Otherwise the single entry for a public summary takes their place, with its own
 * checks.
 */
import { History, ListTree, PenLine } from 'lucide-react';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import { ActionsDropdownItem } from '../../foundation/controls/ActionsDropdown';
import { Icon } from '../../foundation/controls/Icon';
import { positiveIdOrNull } from '../../foundation/messageText/channelMentions';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { selectAskAiDockAvailable } from '../../navigation/askAiDockSelectors';
import type { Chat } from '../../server/chatAdapters/records';
import {
  selectAskAiSmartRepliesOffered,
  selectAskAiSummariesOffered,
  selectAskAiUnreadDigestOffered,
} from '../dock/dockSelectors';
import { AskAiSummarizeRoomMenuItem } from './AskAiSummarizeRoomMenuItem';
import { askInChatAsync, catchUpOnChatAsync } from './askInChatAsync';
import { HintedLabel } from './HintedLabel';

/**
 * Builds a new object on each call, so it must be used with shallowEqual. Compared by reference,
 * each store change would render the menu again.
 */
const selectOffer = (state: RootState) => ({
  isBesideChats: selectAskAiDockAvailable(state),
  canSummarize: selectAskAiSummariesOffered(state),
  canCatchUp: selectAskAiUnreadDigestOffered(state),
  canDraft: selectAskAiSmartRepliesOffered(state),
});

/**
 * Menu entries that ask the assistant for a summary or a suggested reply. Only the user sees the result. If the company
 * has disabled the panel next to chats, there is only an entry that posts a summary for everyone.
 */
export function AskAiChatVerbMenuItems({ chat }: { chat: Chat }) {
  const dispatch = useDispatch<AppDispatch>();
  const offer = useSelector(selectOffer, shallowEqual);
  if (!offer.isBesideChats) return <AskAiSummarizeRoomMenuItem chat={chat} />;
  // The thunks address the server's room, not the local chat. A chat without a usable room ID gets
  // no entries at all.
  const roomId = positiveIdOrNull(chat.teamId);
  if (!roomId) return null;
  // Applies only to the draft entry, since the other two write nothing in the chat. A missing
  // canSendIM counts as allowed; only an explicit false blocks. So an archived chat can still be
  // summarised, but offers no draft.
  const mayWrite = chat.canSendIM !== false && !chat.archived && !chat.isNoteToSelf;
  return (
    <>
      {offer.canSummarize && (
        <ActionsDropdownItem
          icon={<Icon icon={ListTree} />}
          label={<HintedLabel labelKey="ask_ai_summarize_room" hintKey="ask_ai_room_verbs_hint" />}
          testId="menu-ask-ai-summarize"
          onClick={() => void dispatch(askInChatAsync({ verb: 'summarize', roomId, threadRootId: null }))}
        />
      )}
      {offer.canCatchUp && (
        <ActionsDropdownItem
          icon={<Icon icon={History} />}
          label={translator.__('ask_ai_catch_me_up')}
          testId="menu-ask-ai-catch-up"
          onClick={() => void dispatch(catchUpOnChatAsync(chat.id))}
        />
      )}
      {offer.canDraft && mayWrite && (
        <ActionsDropdownItem
          icon={<Icon icon={PenLine} />}
          label={translator.__('ask_ai_draft_a_reply')}
          testId="menu-ask-ai-draft-reply"
          onClick={() => void dispatch(askInChatAsync({ verb: 'draft_reply', roomId, threadRootId: null }))}
        />
      )}
    </>
  );
}
