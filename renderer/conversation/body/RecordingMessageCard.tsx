import type { ReactNode } from 'react';
import type { RecordingMessage } from '../text/parseRecordingMessage';
import type { BodyContext } from './BodyContext';
import { Lazy, LazyComponent } from './markdown/LazyComponent';
import { MarkdownBody } from './markdown/MarkdownBody';

const card = new LazyComponent(async () => (await import('../../recorder/chatCard/RecorderChatCard')).RecorderChatCard);

export const preloadRecordingCard = () => card.preload();

interface RecordingMessageCardProps {
  recording: RecordingMessage;
  body: ReactNode;
  context: BodyContext;
}

/**
 * Shows a card for a shared recording. If the app has written the message's text, the card replaces the text.
 * Otherwise, the card is below it.
 */
export function RecordingMessageCard({ recording, body, context }: RecordingMessageCardProps) {
  const { isComposed, note, ...shown } = recording;
  const props = { ...shown, onOpen: context.openUrl };
  if (isComposed) {
    const words = note && <MarkdownBody {...context} text={note} />;
    return <Lazy of={card} props={{ ...props, note: words, fallback: body }} until={body} />;
  }
  return (
    <>
      {body}
      <Lazy of={card} props={props} until={null} />
    </>
  );
}
