/*
 * Draws the assistant's panel and decides what its context chip says. Selectors supply the
 * context, and without one there is no chip. Clicks on the chip return to the store as actions:
 * clearing records the current context as cleared, and opening the thread lowers the dock. Closing
 * the panel also passes on the keyboard focus.
 */
import { useDispatch, useSelector } from 'react-redux';
import { chatDisplayName } from '../../chats/store/chatDisplayName';
import { focusComposer } from '../../composer/focus/focusComposer';
import { returnFocusToText } from '../../foundation/inputGuard/intendedTextField';
import type { AppDispatch, AppThunk, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { AskAiPanel } from '../panel/AskAiPanel';
import { AskAiDockContextChip } from './AskAiDockContextChip';
import { contextCleared } from './askAiDockSlice';
import { selectAskAiDockAuthorName, selectAskAiDockContext, selectAskAiDockEffectiveContext } from './dockSelectors';

const clearContext = (): AppThunk => (dispatch, getState) => {
  // Read at the time of the click, so the context that is current then gets cleared. Without a
  // context, nothing is dispatched.
  const context = selectAskAiDockContext(getState());
  if (context) dispatch(contextCleared(context));
};

function focusWhereItOpened(): void {
  // Closing the panel may reveal a thread whose reply field takes the keyboard focus. The focus must then stay in that
  // field.
  if (document.activeElement !== document.body) return;
  const toggle = document.querySelector<HTMLElement>('[data-askai-dock-toggle]');
  if (toggle) returnFocusToText(toggle);
  else focusComposer();
}

const selectConversationName = (state: RootState): string =>
  chatDisplayName(state, state.chats.byId.get(state.navigation.selectedChatId));

function ContextChip() {
  const dispatch = useDispatch<AppDispatch>();
  const context = useSelector(selectAskAiDockEffectiveContext);
  const author = useSelector(selectAskAiDockAuthorName);
  // An empty name also gets the substitute text, because "||" is used and not "??".
  const conversation = useSelector(selectConversationName) || translator.__('ask_ai_context_unnamed');
  const isThreadOpen = useSelector(({ threads, navigation }: RootState) => {
    return threads.panel?.chatId === navigation.selectedChatId;
  });
  if (!context) return null;
  // The narrowest reference wins. With a thread and a message both set, the kind is "message";
  // with just a thread it is "thread", and with neither it is "room".
  const place = context.threadRootId === null ? 'room' : 'thread';
  const kind = context.messageId === null ? place : 'message';
  return (
    <AskAiDockContextChip
      kind={kind}
      conversation={conversation}
      author={author}
      onOpenThread={
        kind === 'thread' && isThreadOpen ? () => dispatch(navigationSliceActions.lowerAskAiDock()) : undefined
      }
      onClear={() => dispatch(clearContext())}
    />
  );
}

/** The assistant in a panel next to the open chat. */
export function AskAiDock() {
  const dispatch = useDispatch<AppDispatch>();
  const hasContext = useSelector((state: RootState) => selectAskAiDockEffectiveContext(state) !== null);
  const close = () => {
    dispatch(navigationSliceActions.closeAskAiDock());
    // Waits for the next frame, so that the panel can disappear first. While its button still has
    // the focus, focusWhereItOpened would return without doing anything.
    requestAnimationFrame(focusWhereItOpened);
  };
  return (
    <AskAiPanel
      docked
      onExpand={() => dispatch(navigationSliceActions.openAskAiPanel(true))}
      onClose={close}
      contextChip={hasContext ? <ContextChip /> : undefined}
    />
  );
}
