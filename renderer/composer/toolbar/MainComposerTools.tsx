interface MainComposerToolsProps {
  disabled: boolean;
  /** A scheduled message has taken the draft of a chat, which may not be the open one any more. */
  onScheduled: (chatId: string) => void;
}

/** The tools of the open chat that make something else than a plain message. */
export function MainComposerTools(_props: MainComposerToolsProps) {
  return null;
}
