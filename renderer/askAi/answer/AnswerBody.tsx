import type { Ref } from 'react';
import { GenerativeUiResponse } from '../blocks/GenerativeUiResponse';
import { normalizeChartData } from '../blocks/normalizeChartData';
import type { AskAiComponent } from '../records/askAiRecords';
import type { AskAiMessageProps } from './AskAiMessage';
import styles from './AskAiMessage.module.css';
import { AnswerMarkdown } from './markdown/AnswerMarkdown';

const CONFIRMATIONS = ['confirmation_prompt', 'diff_confirmation_prompt'];

function isDrawable(component: AskAiComponent): boolean {
  if (CONFIRMATIONS.includes(component.type)) return false;
  return component.type !== 'chart' || Boolean(normalizeChartData(component, ''));
}

/** Closes bold text whose end has not arrived yet, so that its asterisks don't show. */
const closeBold = (text: string): string =>
  text.trimEnd().replace(/(?<=^|\s)\*\*([^\s*][^*\n]*)?\*?$/, (_open, words?: string) => (words ? `**${words}**` : ''));

type AnswerBodyProps = Pick<
  AskAiMessageProps,
  'message' | 'onOpenInBrowser' | 'onOpenLink' | 'onSubmitForm' | 'onCancelForm'
> & {
  ref?: Ref<HTMLDivElement>;
  onCitation: (index: number, element: HTMLElement) => void;
};

/** The content of an answer: components such as charts and forms, or Markdown text. */
export function AnswerBody({ ref, message, onCitation, onOpenLink, ...actions }: AnswerBodyProps) {
  const { content, partial, uiResponse, forms, provenance, turnId } = message;
  // Source numbers such as [2] become buttons only when the answer is complete.
  const sources = partial ? undefined : provenance?.sources;
  const drawText = (text: string) => (
    <AnswerMarkdown text={text} sources={sources} onCitation={onCitation} onOpenLink={onOpenLink} />
  );
  const parts = uiResponse?.components?.some(isDrawable) ? uiResponse : null;
  return (
    <div ref={ref} className={partial ? styles.growing : undefined} data-askai-answer={partial ? undefined : ''}>
      {parts ? (
        <GenerativeUiResponse
          ui={parts}
          answerId={turnId}
          forms={forms}
          renderMarkdown={drawText}
          onOpenLink={onOpenLink}
          {...actions}
        />
      ) : (
        content.trim() && drawText(partial ? closeBold(content) : content)
      )}
    </div>
  );
}
