interface ShareAnswerToChatProps {
  answer: { text: string; html: string };
  onClose: () => void;
}

export function ShareAnswerToChat(_props: ShareAnswerToChatProps) {
  return null;
}
