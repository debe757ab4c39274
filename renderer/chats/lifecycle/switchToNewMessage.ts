import { focusComposer } from '../../composer/focus/focusComposer';
import { isDialogOpen } from '../../foundation/dialogs/useIsTopDialog';
import { isTextUnfinished } from '../../foundation/inputGuard/intendedTextField';
import { blockTyping, endWriting } from '../../foundation/inputGuard/writing';
import { startSessionTimer } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { isConversationCovered } from '../../navigation/isConversationCovered';
import { selectChatId } from '../../navigation/selectChatId';
import { getLocalPref } from '../../preferences/localPref';
import { isChatListUnread } from '../store/unreadRules';

/**
 * Milliseconds that `windowEntered` waits before it opens a chat. If the user has returned by clicking a chat or a
 * notification, that chat opens first and stays open.
 */
const SETTLE_MS = 400;
/** Milliseconds that users need to notice the opened chat. Until then, letters may be meant for the previous one. */
const NOTICE_MS = 1000;

interface Absence {
  /** Time of the newest message when the window lost the focus. */
  newest: number;
  /** Aborted when the user clicks or presses a key. After that, no chat is opened or focused automatically. */
  untouched: AbortController;
}

let absence: Absence | null = null;

/** Returns the unread chats with a message newer than `moment`. The chat with the newest message comes first. */
const newsSince = ({ chats }: RootState, moment: number) =>
  chats.byId
    .rows()
    .filter((chat) => chat.lastMsgCreatedAt > moment && isChatListUnread(chat, true))
    .toSorted((one, other) => other.lastMsgCreatedAt - one.lastMsgCreatedAt);

const showsConversation = (state: RootState) =>
  state.navigation.showChatNavigationPanel &&
  !state.chatViews.open &&
  !state.channels.browse.open &&
  !isConversationCovered(state);

export const windowLeft = (): AppThunk => (_dispatch, getState) => {
  absence?.untouched.abort();
  absence = null;
  if (!getLocalPref().isAutoSwitchConvs) return;
  const untouched = new AbortController();
  const options = { capture: true, signal: untouched.signal };
  for (const event of ['pointerdown', 'keydown']) addEventListener(event, () => untouched.abort(), options);
  const newest = getState()
    .chats.byId.rows()
    .reduce((latest, { lastMsgCreatedAt }) => Math.max(latest, lastMsgCreatedAt), 0);
  absence = { newest, untouched };
};

/** Opens the chat that got the newest message while the user was away, if the preference `isAutoSwitchConvs` is on. */
export const windowEntered = (): AppThunk => (dispatch, getState) => {
  if (!absence) return;
  const { newest, untouched } = absence;
  absence = null;
  const { selectedChatId } = getState().navigation;
  const isOpenNews = newsSince(getState(), newest).some(({ id }) => id === selectedChatId);
  startSessionTimer('switch to news', SETTLE_MS, () => {
    const state = getState();
    const isBusy = untouched.signal.aborted || isTextUnfinished() || isDialogOpen();
    const isBlocked = isOpenNews || isBusy || !showsConversation(state);
    const [latest] = newsSince(state, newest);
    if (isBlocked || !latest || state.navigation.selectedChatId !== selectedChatId) return untouched.abort();
    blockTyping();
    dispatch(selectChatId(latest.id));
    startSessionTimer('switch to news', NOTICE_MS, () => {
      if (untouched.signal.aborted) return;
      untouched.abort();
      endWriting();
      focusComposer();
    });
  });
};
