/*
 * Shows one message of a conversation and turns what the user does with it into store actions,
 * thunks or dialogs. Data of the single message comes in as separate props, and whatever the whole
 * conversation shares comes in one `TurnContext` object. `memo` compares those props by reference,
 * so the parent has to pass the same objects again as long as nothing has changed for this
 * message. The view keeps no state of its own: expanded sources, saved marks and ratings go to the
 * store through dispatch, and dialogs are opened by the parent through `onDialog`.
 */
import { memo } from 'react';
import { useDispatch } from 'react-redux';
import { withErrorHandler } from '../../foundation/controls/withErrorHandler';
import type { AppDispatch } from '../../foundation/store/store';
import { copyTextAndHtmlToClipboard } from '../../foundation/utils/copyToClipboard';
import { AskAiMessage } from '../answer/AskAiMessage';
import { type AskAiFind, AskAiFindContext } from '../answer/markdown/AskAiFindContext';
import { AskAiChatVerbActions } from '../chat/AskAiChatVerbActions';
import { openAskAiCitationAsync } from '../chat/openAskAiCitationAsync';
import { openAskAiWebPage } from '../loaders/openAskAiWebPage';
import type { AskAiAgent, AskAiMessageRecord } from '../records/askAiRecords';
import { changeSavedAnswerAsync, savedAnswerKey } from '../saved/savedAnswerThunks';
import { askAiActions } from '../state/askAiSlice';
import type { AskAiState } from '../state/askAiState';
import { escalateAskAiAnswerAsync, rateAskAiAnswerAsync } from './actions/answerActions';
import { openAskAiAnswerLinkAsync } from './actions/openAskAiAnswerLinkAsync';
import { resolveAskAiConfirmationAsync } from './actions/resolveAskAiConfirmationAsync';
import { submitAskAiFormAsync } from './actions/submitAskAiFormAsync';
import { askInPanel } from './askInPanel';
import type { PanelDialog } from './panelDialog';
import { stableMessageKey } from './stableMessageKey';

/**
 * Values that are the same for all messages of a conversation. They don't change while an answer grows, so that the
 * other messages are not rendered again.
 */
export interface TurnContext {
  conversationId: string | null;
  agents: readonly AskAiAgent[];
  escalationEnabled: boolean;
  /**
   * Holds the saved marks grouped by conversation ID, and in `busy` the keys of the changes that
   * are still being saved.
   */
  savedAnswers: AskAiState['savedAnswers'];
  /**
   * Keys from `stableMessageKey` of the messages whose list of sources is open.
   */
  expandedSources: readonly string[];
  /** The company's domain, which completes relative links in copied text. */
  domain: string;
  editDisabled: boolean;
  /**
   * Called when the user rates an answer or opens the preview of a source. The conversation then stops scrolling along
   * with new text.
   */
  onInteract: () => void;
  onDialog: (dialog: PanelDialog) => void;
}

interface AskAiTurnViewProps {
  message: AskAiMessageRecord;
  /**
   * Position of the message in the store's list. Submitting or cancelling a form finds the message
   * by this number, so it must not be an index into a filtered or reordered list.
   */
  index: number;
  /**
   * The question that belongs to this message. When it is null, a correction can't be offered, and
   * asking again sends no verb and no attachments of an earlier question.
   */
  question: AskAiMessageRecord | null;
  find: AskAiFind;
  isHighlighted: boolean;
  /**
   * A new object here renders every message again, even if its values are equal.
   */
  surroundings: TurnContext;
}

function TurnView(props: AskAiTurnViewProps) {
  const { message, index, question, find, isHighlighted, surroundings } = props;
  const { conversationId, savedAnswers, onDialog, onInteract } = surroundings;
  const { turnId, chatVerb } = message;
  const dispatch = useDispatch<AppDispatch>();
  // The same key is used to read the expanded state and to change it. With two different keys, the
  // sources would not open on a click.
  const readingKey = stableMessageKey(message, index);
  // Marks are looked up in two steps, first by conversation and then by turn. A conversation
  // without an ID or without marks gives undefined, which means "not saved". The row that is found
  // is also passed on to the save thunk and to the busy key, so both know which mark is meant.
  const mark = conversationId ? savedAnswers.marks[conversationId]?.find((row) => row.turn_id === turnId) : undefined;
  // Both IDs are needed to save an answer. Until they exist, `onSave` stays undefined. As this is
  // a constant, TypeScript also knows in the `onSave` callback that neither ID is null.
  const canSave = savedAnswers.canSave && conversationId && turnId;
  return (
    <AskAiFindContext value={find}>
      <AskAiMessage
        message={message}
        readingKey={readingKey}
        sourcesExpanded={surroundings.expandedSources.includes(readingKey)}
        onSourcesExpanded={(expanded) => dispatch(askAiActions.askAiSourcesExpanded({ key: readingKey, expanded }))}
        question={question?.content}
        agents={surroundings.agents}
        escalationEnabled={surroundings.escalationEnabled}
        verbActions={chatVerb && <AskAiChatVerbActions message={message} />}
        saved={mark !== undefined}
        saving={savedAnswers.busy.includes(savedAnswerKey(conversationId ?? '', turnId ?? '', mark))}
        onSave={canSave ? () => void dispatch(changeSavedAnswerAsync(conversationId, turnId, mark)) : undefined}
        onCopy={({ text, html }) => copyTextAndHtmlToClipboard(text, html)}
        onShare={(answer) => onDialog({ kind: 'share', answer })}
        copyDomain={surroundings.domain}
        searchHighlight={isHighlighted}
        onEditQuestion={({ content, attachments, chatVerb: verb }) => {
          // The verb of the edited question is renamed to `verb` above, because `chatVerb` already
          // stands for that of the rendered message.
          dispatch(askAiActions.askAiQuestionEditStarted({ content, attachments, chatVerb: verb }));
        }}
        editDisabled={surroundings.editDisabled}
        onAskAgain={(asked) =>
          void dispatch(askInPanel(asked, question?.chatVerb ?? null, question?.attachments ?? []))
        }
        onRate={(id, rating, details) => dispatch(rateAskAiAnswerAsync(id, rating, details))}
        onCorrect={
          question
            ? () =>
                onDialog({
                  kind: 'correct',
                  answer: { question: question.content, answer: message.content, turnId, conversationId },
                })
            : undefined
        }
        onFeedbackInteraction={onInteract}
        onReadSource={onInteract}
        onEscalate={(id) => dispatch(escalateAskAiAnswerAsync(id))}
        onConfirm={(id, isApproved) => dispatch(resolveAskAiConfirmationAsync(id, isApproved))}
        onSubmitForm={(formKey, submission) => dispatch(submitAskAiFormAsync(index, formKey, submission))}
        onCancelForm={(formKey) => {
          // Cancelling changes the store directly and sends no request from here, unlike
          // submitting.
          dispatch(askAiActions.askAiFormResolved({ index, formKey, form: { state: 'cancelled' } }));
        }}
        onCitationClick={(citation) => void dispatch(openAskAiCitationAsync(citation))}
        onOpenInBrowser={() => void dispatch(openAskAiWebPage('chat'))}
        onOpenLink={(href) => void dispatch(openAskAiAnswerLinkAsync(href))}
      />
    </AskAiFindContext>
  );
}

/** A message of the conversation with its buttons. Connects `AskAiMessage` to the store. */
export const AskAiTurnView = memo(withErrorHandler(TurnView));
