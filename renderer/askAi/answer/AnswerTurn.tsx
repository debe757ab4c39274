/*
 * Renders one answer: its body, an optional confirmation, its sources, the quoted chat messages
 * and a footer. A click on a source or a quote goes through `show`, which stores the preview and
 * the clicked element. The render then derives from that preview what the drawer displays and what
 * its link opens. When the drawer has closed, the focus goes back to the stored element. The
 * source list and the footer wait until the answer is complete.
 */
import { VisuallyHidden } from '@mantine/core';
import { useRef, useState } from 'react';
import { translator } from '../../foundation/text/translator';
import type { Citation } from '../../server/chatAdapters/records';
import type { AskAiSource } from '../records/askAiRecords';
import { AnswerBody } from './AnswerBody';
import { AnswerFooter } from './AnswerFooter';
import type { AskAiMessageProps } from './AskAiMessage';
import styles from './AskAiMessage.module.css';
import { AskAiSourcesList } from './AskAiSourcesList';
import { CitationPills } from './CitationPills';
import { ConfirmationBlock } from './ConfirmationBlock';
import { SourcePreviewModal } from './SourcePreviewModal';

/** The content of the preview: a source of the answer, or a quoted chat message. */
type Preview = { index: number } | { citation: Citation };

export function AnswerTurn(props: AskAiMessageProps) {
  const { message, onReadSource, onCitationClick, onOpenLink } = props;
  const { partial = false, citations = [], confirmation } = message;
  const sources = message.provenance?.sources ?? [];
  const [ownExpanded, setOwnExpanded] = useState(false);
  // A value from the parent wins, even `false`. The own state counts only while the parent passes
  // nothing.
  const isExpanded = props.sourcesExpanded ?? ownExpanded;
  const [preview, setPreview] = useState<Preview | null>(null);
  // A ref is enough here, because a change of the opener doesn't affect what is rendered.
  const opener = useRef<HTMLElement | null>(null);
  const body = useRef<HTMLDivElement>(null);

  function show(next: Preview, element: HTMLElement): void {
    onReadSource?.();
    opener.current = element;
    setPreview(next);
  }
  const showSource = (index: number, element: HTMLElement) => show({ index }, element);

  // Both the own state and the parent get the opposite of what is displayed now, so the two can't
  // drift apart. An open source preview closes, but the preview of a quoted message stays.
  function toggleSources(): void {
    setOwnExpanded(!isExpanded);
    props.onSourcesExpanded?.(!isExpanded);
    if (preview && 'index' in preview) setPreview(null);
  }

  let previewed: AskAiSource | undefined;
  let openOriginal: (() => void) | undefined;
  if (preview && 'citation' in preview) {
    const { citation } = preview;
    previewed = { title: translator.__('ask_ai_chat_source'), excerpt: citation.text };
    // Without `onCitationClick` this stays undefined, and the drawer then shows no link to the
    // original.
    openOriginal =
      onCitationClick &&
      (() => {
        // Otherwise, the closing preview would take the keyboard focus away from the chat that opens now.
        opener.current = null;
        onCitationClick(citation);
        setPreview(null);
      });
  } else if (preview) {
    // An index without a source gives undefined, which reaches the drawer as null and keeps it
    // closed.
    previewed = sources[preview.index];
    const href = previewed?.href;
    openOriginal = href && onOpenLink ? () => onOpenLink(href) : undefined;
  }

  return (
    <>
      <SourcePreviewModal
        source={previewed ?? null}
        onClose={() => setPreview(null)}
        onClosed={() => {
          // The opener may have left the page in the meantime, for example when the list was
          // collapsed. Focusing must not scroll the conversation either.
          if (opener.current?.isConnected) opener.current.focus({ preventScroll: true });
          opener.current = null;
        }}
        onOpenOriginal={openOriginal}
      />
      <div className={styles.answer}>
        <VisuallyHidden>{translator.__('ask_ai_ai_said')}</VisuallyHidden>
        <AnswerBody
          ref={body}
          message={message}
          onCitation={showSource}
          onOpenLink={onOpenLink}
          onOpenInBrowser={props.onOpenInBrowser}
          onSubmitForm={props.onSubmitForm}
          onCancelForm={props.onCancelForm}
        />
        {confirmation && (
          <ConfirmationBlock confirmation={confirmation} answerText={message.content} onConfirm={props.onConfirm} />
        )}
      </div>
      {!partial && (
        <AskAiSourcesList
          sources={sources}
          onOpenLink={onOpenLink}
          onPreviewSource={showSource}
          expanded={isExpanded}
          onToggleSources={toggleSources}
          activeSourceIndex={preview && 'index' in preview ? preview.index : null}
        />
      )}
      {citations.length > 0 && (
        <CitationPills citations={citations} onOpen={(citation, element) => show({ citation }, element)} />
      )}
      {!partial && <AnswerFooter {...props} body={body} />}
    </>
  );
}
