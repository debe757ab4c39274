import type { ReactNode } from 'react';
import type { AskAiSource } from '../records/askAiRecords';

export interface AskAiSourcesListProps {
  sources?: readonly AskAiSource[];
  onOpenLink?: (href: string) => void;
  onPreviewSource?: (index: number, element: HTMLElement) => void;
  expanded: boolean;
  onToggleSources: () => void;
  activeSourceIndex?: number | null;
}

export const AskAiSourcesList = (_props: AskAiSourcesListProps): ReactNode => null;
