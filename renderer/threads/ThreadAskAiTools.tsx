/*
 * Supplies the Ask AI buttons in the head of a thread. Store selectors decide which buttons
 * appear: one returns to an Ask AI panel that is open behind the thread, and one opens that panel
 * when it isn't, so the two don't show together. Summarising and drafting a reply go through
 * askInChatAsync, with the room and the thread's root message as their context.
 */
import { ArrowLeft, ListTree, type LucideIcon, PenLine, Sparkles } from 'lucide-react';
import { useDispatch, useSelector } from 'react-redux';
import { askInChatAsync } from '../askAi/chat/askInChatAsync';
import {
  selectAskAiDockOpen,
  selectAskAiSmartRepliesOffered,
  selectAskAiSummariesOffered,
} from '../askAi/dock/dockSelectors';
import { openAskAiDockFocused } from '../askAi/dock/openAskAiDockFocused';
import controls from '../foundation/controls/controls.module.css';
import { Icon } from '../foundation/controls/Icon';
import type { AppDispatch, RootState } from '../foundation/store/store';
import { translator } from '../foundation/text/translator';
import { selectAskAiDockAvailable } from '../navigation/askAiDockSelectors';
import { selectCanReply } from './threadsSelectors';
import type { ThreadPanel } from './threadsSlice';

interface ToolProps {
  icon: LucideIcon;
  /**
   * A translation key, not finished text. Tool translates it while rendering.
   */
  labelKey: string;
  testId: string;
  onClick: () => void;
}

function Tool({ icon, labelKey, testId, onClick }: ToolProps) {
  // The button contains just an icon, so this title also serves as its name for screen readers.
  const label = translator.__(labelKey);
  return (
    <button type="button" className={controls.iconButton} title={label} data-testid={testId} onClick={onClick}>
      <Icon icon={icon} />
    </button>
  );
}

/** Button that returns to the Ask AI panel. Shown when the thread covers that panel. */
export function ThreadBackToAskAi() {
  const dispatch = useDispatch<AppDispatch>();
  const isBehind = useSelector(selectAskAiDockOpen);
  if (!isBehind) return null;
  return (
    <Tool
      icon={ArrowLeft}
      labelKey="ask_ai_back_to_ask_ai"
      testId="thread-panel-back-to-ask-ai"
      onClick={() => dispatch(openAskAiDockFocused())}
    />
  );
}

/** Buttons for Ask AI, for example to summarise the thread. Only the user sees the results. */
export function ThreadAskAiTools({ panel }: { panel: ThreadPanel }) {
  const dispatch = useDispatch<AppDispatch>();
  // The panel's rootServerId gets the name that askInChatAsync expects for the thread.
  const { chatId, roomId, rootServerId: threadRootId } = panel;
  const canReply = useSelector((state: RootState) => selectCanReply(state, chatId));
  const isOffered = useSelector(selectAskAiDockAvailable);
  const isBehind = useSelector(selectAskAiDockOpen);
  const canSummarize = useSelector(selectAskAiSummariesOffered);
  // A drafted reply is useful only where the user may reply, so both conditions must hold. The
  // hook call stands first because a hook must run on every render.
  const canDraft = useSelector(selectAskAiSmartRepliesOffered) && canReply;
  const isReady = panel.status === 'ready';
  // Returns a click handler. Calling ask('summarize') during rendering therefore sends nothing;
  // the request starts on the click.
  const ask = (verb: 'summarize' | 'draft_reply') => () =>
    void dispatch(askInChatAsync({ verb, roomId, threadRootId }));
  // This exit must stay below the hooks, because React needs the same hooks to run in every
  // render.
  if (!isOffered) return null;
  return (
    <>
      {!isBehind && (
        <Tool
          icon={Sparkles}
          labelKey="ask_ai_about_thread"
          testId="thread-panel-ask-ai"
          onClick={() => dispatch(openAskAiDockFocused())}
        />
      )}
      {isReady && canSummarize && (
        <Tool
          icon={ListTree}
          labelKey="ask_ai_thread_summarize"
          testId="thread-panel-summarize"
          onClick={ask('summarize')}
        />
      )}
      {isReady && canDraft && (
        <Tool
          icon={PenLine}
          labelKey="ask_ai_thread_draft_reply"
          testId="thread-panel-draft-reply"
          onClick={ask('draft_reply')}
        />
      )}
    </>
  );
}
