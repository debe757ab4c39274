import type { ReactNode, RefObject } from 'react';
import type { CopiedAnswer } from './AskAiMessage';

export interface AskAiCopyMenuProps {
  contentRef: RefObject<HTMLElement | null>;
  fallbackText: string;
  sources: readonly { title: string; href?: string; marker?: string }[];
  domain: string;
  onCopy?: (answer: CopiedAnswer) => void | Promise<void>;
  onShare?: (answer: CopiedAnswer) => void;
}

export const AskAiCopyMenu = (_props: AskAiCopyMenuProps): ReactNode => null;
