/*
 * Turns the state of one writing request into what the user sees: a spinner, an error with a
 * retry, replies to choose from, a reason why nothing changed, or a new text with a button to
 * apply it. Outcome picks among these in a fixed order, and NewText then picks the display that
 * suits the action. Nothing here changes the field itself; accepted text leaves through onApply.
 */
import { Button } from '@mantine/core';
import { type ReactNode, useId } from 'react';
import { AssistMarkdownPreview } from '../../composer/formatOffer/AssistMarkdownPreview';
import { wordDiff } from '../../composer/formatOffer/wordDiff';
import controls from '../../foundation/controls/controls.module.css';
import { Spinner } from '../../foundation/controls/Spinner';
import { mentionTagsToText } from '../../foundation/messageText/mentionMarkup';
import { translator } from '../../foundation/text/translator';
import styles from './ComposerAssist.module.css';
import type { AssistAction, AssistOutcome } from './requestWritingHelp';
import type { AssistPreview } from './useComposerAssist';

interface ComposerAssistPreviewProps {
  preview: AssistPreview;
  /** The content of the text field, in the markup of chat messages instead of HTML. */
  draft: string;
  /** Explains which message the suggestion refers to. Null when it doesn't refer to a message. */
  contextLabel: string | null;
  onApply: (text: string) => void;
  /**
   * Called without arguments: the parent already knows which action to repeat.
   */
  onRetry: () => void;
  onDiscard: () => void;
}

type Apply = Pick<ComposerAssistPreviewProps, 'onApply'>;

/**
 * Shows the old and the new wording in one paragraph, with removed words as del and added words as
 * ins.
 */
function Corrections({ from, to }: { from: string; to: string }) {
  const tags = { same: 'span', added: 'ins', removed: 'del' } as const;
  // Adds up the text lengths to give each part its own key, since the same word can occur more
  // than once. The parts same "I ", removed "is" and added "am" get the keys same2, removed4 and
  // added6.
  let at = 0;
  return (
    <p className={styles.text} dir="auto">
      {wordDiff(from, to).map(({ kind, text }) => {
        const Tag = tags[kind];
        at += text.length;
        return <Tag key={`${kind}${at}`}>{text}</Tag>;
      })}
    </p>
  );
}

const AssistPlainPreview = ({ text }: { text: string }) => (
  <p className={styles.text} dir="auto">
    {text}
  </p>
);

/**
 * Proofreading shows a word comparison, because small corrections are easy to miss in a full text.
 * Formatting is shown as rendered Markdown, and other actions as plain text.
 */
function NewText({ action, draft, text }: { action: AssistAction; draft: string; text: string }) {
  // Mention tags are replaced for display only. For a comparison the draft is converted in the
  // same way, or each mention would appear as a change.
  const shown = mentionTagsToText(text);
  if (action === 'proofread') return <Corrections from={mentionTagsToText(draft)} to={shown} />;
  if (action === 'format') return <AssistMarkdownPreview text={shown} />;
  return <AssistPlainPreview text={shown} />;
}

/**
 * Clicking a reply applies it at once, without a separate button to confirm. An empty list gets a
 * message of its own, so the preview isn't left blank.
 */
function Replies({ replies, onApply }: Apply & { replies: string[] }) {
  if (replies.length === 0) return <p>{translator.__('ask_ai_assist_empty_replies')}</p>;
  return (
    <div className={styles.replies}>
      {replies.map((reply) => (
        <button key={reply} type="button" className={styles.reply} dir="auto" onClick={() => onApply(reply)}>
          {reply}
        </button>
      ))}
    </div>
  );
}

/**
 * A request for more detail comes first, whatever the action. After that, formatting prefers the
 * hint that came with the outcome; an empty or missing hint falls back to the general sentence.
 */
function sayWhyNothing(action: AssistAction, { change, hint }: Extract<AssistOutcome, { kind: 'text' }>): string {
  if (change === 'needs_detail') return translator.__('ask_ai_assist_detail');
  if (action === 'format') return hint || translator.__('ask_ai_assist_format_unchanged');
  return translator.__('ask_ai_assist_unchanged');
}

function Outcome({ preview, draft, onApply, onRetry }: ComposerAssistPreviewProps): ReactNode {
  const { action, outcome } = preview;
  // A null outcome means that the request is still running. This check has to come first, as the
  // ones below read outcome.kind.
  if (!outcome) {
    return (
      <p className={styles.working}>
        <Spinner size={16} />
        {translator.__('ask_ai_assist_working')}
      </p>
    );
  }
  // hasChangedWords selects a message of its own for a failure; both messages are followed by the
  // same retry button.
  if (outcome.kind === 'failed') {
    return (
      <p>
        {translator.__(outcome.hasChangedWords ? 'ask_ai_assist_format_changed' : 'ask_ai_assist_error')}{' '}
        <button type="button" className={controls.link} onClick={onRetry}>
          {translator.__('ask_ai_assist_retry')}
        </button>
      </p>
    );
  }
  if (outcome.kind === 'replies') return <Replies replies={outcome.replies} onApply={onApply} />;
  // Without a change there is nothing to accept, so the reason appears without an apply button.
  if (outcome.change !== 'changed') return <p>{sayWhyNothing(action, outcome)}</p>;
  // The button hands over outcome.text and not the displayed version, so mentions keep their tags
  // in the field.
  return (
    <>
      <NewText action={action} draft={draft} text={outcome.text} />
      <Button size="compact-sm" data-testid="assist-apply" onClick={() => onApply(outcome.text)}>
        {translator.__(action === 'proofread' ? 'ask_ai_assist_apply' : 'ask_ai_assist_use')}
      </Button>
    </>
  );
}

/** Shows the suggestion above the text field. The field keeps its content until the user accepts the suggestion. */
export function ComposerAssistPreview(props: ComposerAssistPreviewProps) {
  const { preview, draft, contextLabel, onDiscard } = props;
  // Generated for each instance, so the section is labelled by its own title even if several
  // previews are on the page.
  const titleId = useId();
  return (
    <section className={styles.preview} aria-labelledby={titleId} data-testid="assist-preview">
      <header className={styles.head}>
        <strong id={titleId}>{translator.__('ask_ai_assist_preview')}</strong>
        <button type="button" className={controls.link} data-testid="assist-discard" onClick={onDiscard}>
          {translator.__(preview.outcome ? 'ask_ai_assist_keep' : 'ask_ai_assist_cancel')}
        </button>
      </header>
      {contextLabel && <small>{contextLabel}</small>}
      <div className={styles.outcome} role="status">
        <Outcome {...props} />
      </div>
      <small>{translator.__(draft ? 'ask_ai_assist_original' : 'ask_ai_assist_no_auto_send')}</small>
    </section>
  );
}
