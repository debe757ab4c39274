/*
 * Renders nothing whatever `isOpen` says, and calls neither of its callbacks.
 */
import type { ReportKind } from './reportTables';

interface ReportIssueProps {
  isOpen: boolean;
  requestedKind: ReportKind;
  onClose: () => void;
  onOpenWebSupport: () => void;
}

export function ReportIssue(_props: ReportIssueProps) {
  return null;
}
