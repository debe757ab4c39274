import type { ImportResult } from './importOutcome';
import type { ImportPurpose } from './importSelection';

export interface MemberImportProps {
  purpose: ImportPurpose;
  /** The room that people are added to. */
  roomId?: number | null;
  /** Within a form, or as the body and foot of a dialog. */
  layout?: 'inline' | 'modal';
  /** Read at once. */
  initialText?: string;
  /** Which ways are shown; without a value, those that the company has. */
  paste?: boolean;
  copy?: boolean;
  copyLabelHidden?: boolean;
  onUse: (result: ImportResult) => void;
  /** The person went back without people. */
  onClose: () => void;
}

export function MemberImport(_props: MemberImportProps) {
  return null;
}
