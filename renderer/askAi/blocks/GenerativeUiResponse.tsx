import type { ReactNode } from 'react';
import type { AskAiMessageProps } from '../answer/AskAiMessage';
import type { AskAiFormOutcome, AskAiUiResponse } from '../records/askAiRecords';

export interface GenerativeUiResponseProps
  extends Pick<AskAiMessageProps, 'onOpenInBrowser' | 'onOpenLink' | 'onSubmitForm' | 'onCancelForm'> {
  ui: AskAiUiResponse;
  renderMarkdown?: (text: string) => ReactNode;
  forms?: Record<string, AskAiFormOutcome>;
}

export const GenerativeUiResponse = (_props: GenerativeUiResponseProps): ReactNode => null;
