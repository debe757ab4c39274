import type { DialogAnswer } from '../actions/todayActions';

interface RecognizeDialogProps {
  name: string;
  onClose: () => void;
  onSend: (text: string, idempotencyKey: string) => Promise<DialogAnswer>;
}

export function RecognizeDialog(_props: RecognizeDialogProps) {
  return null;
}
