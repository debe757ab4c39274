// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import { continueInAskAi } from '../../chats/search/continueInAskAi';
import { store } from '../../foundation/store/store';
import { navigationSliceActions as navigation } from '../../navigation/navigationSlice';
import { aChat } from '../../server/chatAdapters/testRecords';
import { threadsActions } from '../../threads/threadsSlice';
import { askAiActions } from '../state/askAiSlice';
import { contextCleared } from './askAiDockSlice';
import {
  selectAskAiDockAuthorName as authorName,
  selectAskAiDockEffectiveContext as context,
  selectAskAiDockShown,
  selectAskAiUnreadDigestOffered,
} from './dockSelectors';
import { askAiAboutMessage, openAskAiDockFocused } from './openAskAiDockFocused';

// Vitest hoists this call above the imports, so the modules imported earlier already receive the
// replacement. The spread keeps the rest of the real module. Creating a conversation resolves at
// once with 'c1', which lets continueInAskAi run to its end.
vi.mock('../service/conversations', async (original) => ({
  ...(await original<object>()),
  createConversationFromChatSearch: async () => ({ kind: 'ok', conversationId: 'c1' }),
  resumeAskAiConversation: async () => undefined,
}));

const { dispatch, getState } = store;
/**
 * Ids that are left out become null, because toEqual compares whole contexts: place(5) stands for
 * a chat as such, place(5, 70) for a thread in it.
 */
const place = (roomId: number, threadRootId: number | null = null, messageId: number | null = null) => ({
  roomId,
  threadRootId,
  messageId,
});
/**
 * The chatId has to be that of the selected chat. For another chat, selectOpenThreadRootId ignores
 * the thread panel and returns null.
 */
const openThread = (rootServerId: number) =>
  dispatch(threadsActions.panelOpened({ chatId: 'G5', roomId: 5, rootServerId, highlightServerId: null }));

// All tests use the application's one store, so state left by one test would reach the next. Each
// test therefore begins with the panel open next to chat G5.
beforeEach(() => {
  dispatch({ type: 'navigation/resetStates' });
  dispatch(
    askAiActions.askAiSettingsLoaded({
      available: true,
      retrievalEnabled: true,
      chatAgentEnabled: true,
      composerAssistEnabled: false,
      summariesEnabled: false,
      unreadDigestEnabled: true,
      smartRepliesEnabled: false,
    }),
  );
  // The roomId of a context comes from teamId. G0 has the teamId 0, which is not a positive id, so
  // this chat yields no room and therefore no context.
  dispatch(
    addChats({
      G5: aChat({ id: 'G5', teamId: 5 }),
      G6: aChat({ id: 'G6', teamId: 6 }),
      G0: aChat({ id: 'G0', teamId: 0 }),
    }),
  );
  dispatch(navigation.selectChat('G5'));
  dispatch(openAskAiDockFocused());
});

it('a question refers to the chat or thread that the user is looking at', () => {
  expect(context(getState())).toEqual(place(5));
  openThread(70);
  // The thread covers the assistant's panel. While this panel is hidden, questions don't refer to any chat.
  expect([selectAskAiDockShown(getState()), context(getState())]).toEqual([false, null]);
  // Opening the panel again puts it on top of the thread, which stays open behind it. That is why
  // the context now contains the root 70.
  dispatch(openAskAiDockFocused());
  expect(context(getState())).toEqual(place(5, 70));
  // toBe compares identity: the selector must return the same object while its inputs are
  // unchanged, or components that read it would render again after unrelated updates.
  expect(context(getState())).toBe(context(getState()));
  // The thread panel still belongs to G5 at most, so its root must not appear in the context of
  // G6.
  dispatch(navigation.selectChat('G6'));
  expect(context(getState())).toEqual(place(6));
  dispatch(navigation.selectChat('G0'));
  expect(context(getState())).toBeNull();
  // The digest also requires summaries. These are off in the settings above, so
  // unreadDigestEnabled alone is not enough.
  expect(selectAskAiUnreadDigestOffered(getState())).toBe(false);
});

it('when the user asks about a message, questions refer to this message until another room is opened or the panel is reopened', () => {
  dispatch(askAiActions.askAiViewSet({ kind: 'prompts' }));
  // Room 5 is the selected room, so the thread 70 and the message 71 are taken from the chosen
  // message. No thread panel is open here.
  dispatch(askAiAboutMessage({ roomId: 5, messageId: 71, threadRootId: 70, authorName: 'Ben' }));
  expect(getState().askAi.view.kind).toBe('chat');
  expect([context(getState()), authorName(getState())]).toEqual([place(5, 70, 71), 'Ben']);
  // The chosen message belongs to room 5, not 6. The context falls back to the chat, and the
  // author's name disappears with the message id.
  dispatch(navigation.selectChat('G6'));
  expect([context(getState()), authorName(getState())]).toEqual([place(6), null]);
  dispatch(navigation.selectChat('G5'));
  dispatch(openAskAiDockFocused());
  expect(context(getState())).toEqual(place(5));
});

it('the panel always opens with the question field, even if it showed the prompts before', () => {
  dispatch(askAiActions.askAiViewSet({ kind: 'prompts' }));
  dispatch(openAskAiDockFocused());
  expect(getState().askAi.view.kind).toBe('chat');
});

it('after the user has removed the reference to a chat, questions refer to no chat until another one is opened', () => {
  // The removed reference is stored as a place, not as a flag. It hides the context only while all
  // three ids are equal, so room 6 is not affected.
  dispatch(contextCleared(place(5)));
  expect(context(getState())).toBeNull();
  dispatch(navigation.selectChat('G6'));
  expect(context(getState())).toEqual(place(6));
});

it('when the user continues an answer from the chat search, the next question refers to no chat', async () => {
  dispatch(authSliceActions.setCredentials({ isLoggedIn: true, currentUserId: 7, sessionId: 't' }));
  await dispatch(continueInAskAi('token'));
  // The first value shows that the context is not null merely because the panel is hidden.
  expect([selectAskAiDockShown(getState()), context(getState())]).toEqual([true, null]);
});
