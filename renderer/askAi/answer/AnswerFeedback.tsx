import type { ReactNode } from 'react';
import type { AskAiFeedbackDetails } from '../records/askAiRecords';

export interface AnswerFeedbackProps {
  rating?: 'up' | 'down';
  details?: AskAiFeedbackDetails;
  onRate: (rating: 'up' | 'down', details?: AskAiFeedbackDetails) => Promise<boolean>;
  onCorrect?: () => void;
  onInteract?: () => void;
}

export const AnswerFeedback = (_props: AnswerFeedbackProps): ReactNode => null;
