/*
 * Switches a room setting that lets the assistant write unasked, and shows it as a menu choice.
 * The thunk changes the store first, so the menu reacts at once, then sends the change and
 * restores the old value if sending fails. A set shared by all menus keeps a second toggle of the
 * same chat from starting meanwhile.
 */
import { Lightbulb } from 'lucide-react';
import { useDispatch, useSelector } from 'react-redux';
import { updateChat } from '../../chats/lifecycle/chatUpdates';
import { Icon } from '../../foundation/controls/Icon';
import { MenuChoice } from '../../foundation/controls/MenuChoice';
import { log } from '../../foundation/log/log';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppDispatch, AppThunk, RootState } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import type { Chat } from '../../server/chatAdapters/records';
import { chatService } from '../../server/chatService/chatService';
import { repeatUntilKnown } from '../../server/lostResponses/sendUntilKnown';
import { HintedLabel } from './HintedLabel';

const underWay = new Set<string>();
atSessionEnd(() => underWay.clear());

export const toggleProactiveHelpAsync =
  (chatId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    // A missing setting counts as off, so the first toggle turns it on. An unknown chat has no
    // teamId and ends at the next line.
    const { teamId, askAiProactiveEnabled: wasOn = false } = getState().chats.byId.get(chatId) ?? {};
    if (!teamId || underWay.has(chatId)) return;
    const stillSignedIn = whileSignedIn(getState);
    const show = (isOn: boolean) => dispatch(updateChat({ id: chatId, askAiProactiveEnabled: isOn }));
    underWay.add(chatId);
    show(!wasOn);
    try {
      await repeatUntilKnown({
        tag: '[AskAiProactiveMenuItem/toggle]',
        // Sends the value fixed at the start instead of reading the store again. A repeated
        // request therefore asks for the same state and can't flip the setting back.
        send: () => chatService.updateRoom(getState().auth.sessionId, teamId, { ask_ai_proactive_enabled: !wasOn }),
      });
    } catch (failure) {
      // After the session has ended, neither the old value nor an error message may reach the next
      // one.
      if (!stillSignedIn()) return;
      show(wasOn);
      log.error('[AskAiProactiveMenuItem/toggle]', failure);
      showToast('ask_ai_proactive_room_toggle_error', 'error', { autoClose: 4000 });
    } finally {
      underWay.delete(chatId);
    }
  };

/** Menu entry that allows or forbids the assistant to write in a room without being asked. */
export function AskAiProactiveMenuItem({ chat }: { chat: Chat }) {
  const dispatch = useDispatch<AppDispatch>();
  const isAvailable = useSelector(({ askAi }: RootState) => askAi.available);
  // Only admins of group rooms see the entry.
  if (!isAvailable || !chat.isGroupChat || !chat.isRoomAdmin || !chat.teamId) return null;
  return (
    <MenuChoice
      keepsOpen
      icon={<Icon icon={Lightbulb} />}
      label={<HintedLabel labelKey="ask_ai_proactive_room_toggle" hintKey="ask_ai_proactive_room_toggle_hint" />}
      isOn={chat.askAiProactiveEnabled === true}
      testId="menu-ask-ai-proactive"
      onClick={() => void dispatch(toggleProactiveHelpAsync(chat.id))}
    />
  );
}
