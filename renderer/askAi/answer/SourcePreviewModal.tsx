import type { ReactNode } from 'react';
import type { AskAiSource } from '../records/askAiRecords';

export interface SourcePreviewModalProps {
  source: AskAiSource | null;
  onClose: () => void;
  onClosed: () => void;
  onOpenOriginal?: () => void;
}

export const SourcePreviewModal = (_props: SourcePreviewModalProps): ReactNode => null;
