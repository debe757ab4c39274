import type { ReceiptNotice } from '../panel/driveNotices';

/* Not built yet: draws nothing. */
export function DriveTidyNotice(_props: { notice: ReceiptNotice }) {
  return null;
}

export function DriveDuplicatesNotice(_props: { notice: ReceiptNotice }) {
  return null;
}
