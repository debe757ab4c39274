/*
 * Feeds the question field from the store and sends its events back as actions and thunks. Small
 * selectors work out the suggestion, the last question and whether the quoted text can be shown,
 * so that the component depends on narrow results and not on the growing list of messages. Text
 * typed by the user goes out through `onDraftChange` and comes back as `draft`, which makes the
 * store the owner of the draft. Dialogs, other views and scrolling to a quote are left to the
 * parent, whose callbacks should stay the same between renders, as `memo` compares them by
 * reference.
 */
import { memo, type ReactNode, type RefObject } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { isConversationCovered } from '../../navigation/isConversationCovered';
import { AskAiComposer } from '../composer/AskAiComposer';
import { attachmentFileFor } from '../loaders/attachments';
import { openAskAiWebPage } from '../loaders/openAskAiWebPage';
import { setAskAiComposerAgent } from '../loaders/setAskAiComposerAgent';
import type { AskAiMessageRecord } from '../records/askAiRecords';
import {
  selectAskAiAgents,
  selectAskAiAttachments,
  selectAskAiClearEnabled,
  selectAskAiComposerAgent,
  selectAskAiComposerFocusTick,
  selectAskAiDraft,
  selectAskAiQuestionEdit,
  selectAskAiQuote,
  selectAskAiSeedDraft,
  selectAskAiUploading,
  selectAskAiUploads,
  selectAskAiVoiceEnabled,
} from '../state/askAiSelectors';
import { askAiActions } from '../state/askAiSlice';
import { type AskAiQuote, type AskAiState, conversationKey } from '../state/askAiState';
import { cancelAskAiStreamAsync } from '../turn/cancelAskAiStreamAsync';
import { attachAskAiFilesAsync, MOST_ATTACHMENTS, retryAskAiUploadAsync } from './attachAskAiFilesAsync';
import { sendComposedQuestion } from './composeQuestion';
import { startNewAskAiChatAsync } from './conversationThunks';
import type { PanelDialog } from './panelDialog';
import { stableMessageKey } from './stableMessageKey';

interface PanelComposerProps {
  /**
   * A composer that is not docked may always take the focus. A docked one may do so only while
   * `isInFront` is true.
   */
  docked: boolean;
  messages: RefObject<HTMLElement | null>;
  contextChip?: ReactNode;
  /** Called when the user clicks the quote above the question field. Scrolls to the quoted text. */
  onShowQuote: (quote: AskAiQuote) => void;
  onDialog: (dialog: PanelDialog) => void;
  onSelectView: (view: AskAiState['view']) => void;
}

/**
 * Returns the record itself and not a copy. `useSelector` compares by reference, so an answer that
 * grows after the question does not cause a render. Undefined in a conversation without questions,
 * which also leaves `onEditLast` undefined.
 */
const lastQuestion = ({ askAi }: RootState): AskAiMessageRecord | undefined =>
  askAi.messages.findLast(({ role }) => role === 'user');

/** Returns the suggested next question. Null while an answer is being written. */
function suggestionOf({ askAi }: RootState): string | null {
  const last = askAi.messages.at(-1);
  // The last message has to be a complete answer. In an empty conversation `last` is undefined, so
  // its role differs from "assistant" and the result is null as well.
  if (askAi.status === 'streaming' || last?.role !== 'assistant' || last.partial) return null;
  // Takes the first entry of this kind. If its prompt is blank, later entries are not tried.
  const followUp = last.followUps?.find(({ kind }) => kind === 'follow_up');
  // Checks the kind again, which also covers the case that nothing was found. A prompt of spaces
  // counts as none, but a usable prompt is returned untrimmed.
  return followUp?.kind === 'follow_up' && followUp.prompt.trim() ? followUp.prompt : null;
}

/** True when the shown conversation contains the answer that the user is quoting. */
function hasQuotedTurn(state: RootState): boolean {
  // Quotes refer to their message by the key from `stableMessageKey`, which depends on the message
  // and its position. The comparison therefore has to go through the full list with the same
  // indexes that the rendered messages use.
  const quote = selectAskAiQuote(state);
  return (
    quote !== undefined && state.askAi.messages.some((turn, index) => stableMessageKey(turn, index) === quote.sourceKey)
  );
}

/** Connects the question field to the store. Memoised, so that it is not rendered again while an answer grows. */
export const PanelComposer = memo((props: PanelComposerProps) => {
  const { docked, contextChip, onShowQuote, onDialog, onSelectView } = props;
  const dispatch = useDispatch<AppDispatch>();
  // A string or null, so equal suggestions don't cause another render even though the selector
  // runs on every store change.
  const prompt = useSelector(suggestionOf);
  // Becomes part of the suggestion's identity. With the key "c1", four messages and the prompt
  // "Why?", the identity is "c1:4:Why?". If the same prompt is suggested again after two more
  // messages, it becomes "c1:6:Why?" and counts as a new suggestion.
  const count = useSelector(({ askAi }: RootState) => askAi.messages.length);
  // Also names the conversation to clear. While it is empty, `onClear` does nothing.
  const key = useSelector(({ askAi }: RootState) => conversationKey(askAi));
  const last = useSelector(lastQuestion);
  const quote = useSelector(selectAskAiQuote);
  // The quote can belong to a conversation that is not shown. `onOpenQuote` is then undefined, as
  // there is nothing to scroll to.
  const canShowQuote = useSelector(hasQuotedTurn);
  // Read here and not within `takesFocus`, because `!docked || useSelector(...)` would skip the
  // hook when the composer is not docked, and React needs the same hooks in every render.
  const isInFront = useSelector(isConversationCovered);
  // Many props below call `useSelector` in place. This works because nothing returns before this
  // point and none of the calls is behind a condition. Keep it that way when adding props.
  return (
    <AskAiComposer
      messages={props.messages}
      contextChip={contextChip}
      takesFocus={!docked || isInFront}
      mostAttachments={MOST_ATTACHMENTS}
      streaming={useSelector(({ askAi }: RootState) => askAi.status === 'streaming')}
      editing={useSelector(selectAskAiQuestionEdit) !== undefined}
      draft={useSelector(selectAskAiDraft)}
      suggestion={prompt ? { identity: `${key}:${count}:${prompt}`, prompt } : null}
      quote={quote}
      agents={useSelector(selectAskAiAgents)}
      agent={useSelector(selectAskAiComposerAgent)}
      attachments={useSelector(selectAskAiAttachments)}
      uploading={useSelector(selectAskAiUploading)}
      uploads={useSelector(selectAskAiUploads)}
      fileFor={attachmentFileFor}
      voiceEnabled={useSelector(selectAskAiVoiceEnabled)}
      clearEnabled={useSelector(selectAskAiClearEnabled)}
      seedDraft={useSelector(selectAskAiSeedDraft)}
      focusTick={useSelector(selectAskAiComposerFocusTick)}
      conversation={key}
      shownCount={useSelector(({ askAi }: RootState) => askAi.shownCount)}
      onDraftChange={(draft) => dispatch(askAiActions.askAiDraftChanged({ draft }))}
      onWordsForAnother={(conversation, words) => dispatch(askAiActions.askAiWordsDictated({ conversation, words }))}
      onSend={(text) => dispatch(sendComposedQuestion(text))}
      onStop={() => void dispatch(cancelAskAiStreamAsync())}
      onPickAgent={(agent) => dispatch(setAskAiComposerAgent(agent))}
      onAttach={(files) => void dispatch(attachAskAiFilesAsync(files))}
      onRemoveAttachment={(signedId) => dispatch(askAiActions.askAiAttachmentRemoved({ signedId }))}
      onRemoveUpload={(id) => dispatch(askAiActions.askAiUploadRemoved(id))}
      onRetryUpload={(id) => void dispatch(retryAskAiUploadAsync(id))}
      onRemoveQuote={() => dispatch(askAiActions.askAiQuoteChanged(null))}
      onOpenQuote={quote && canShowQuote ? () => onShowQuote(quote) : undefined}
      onEditLast={last && (() => dispatch(askAiActions.askAiQuestionEditStarted(last)))}
      onCancelEdit={() => dispatch(askAiActions.askAiQuestionEditEnded())}
      onSeedConsumed={() => dispatch(askAiActions.askAiSeedDraftConsumed())}
      onOpenPrompts={() => onSelectView({ kind: 'prompts' })}
      onOpenVoice={() => onDialog({ kind: 'voice' })}
      onNewChat={() => void dispatch(startNewAskAiChatAsync())}
      onClear={() => key && onDialog({ kind: 'clear', conversationId: key })}
      onOpenInBrowser={() => void dispatch(openAskAiWebPage('chat'))}
    />
  );
});
