import type { ReactNode } from 'react';
import type { DriveShare } from '../text/parseDriveShare';
import type { BodyContext } from './BodyContext';
import { Lazy, LazyComponent } from './markdown/LazyComponent';
import { MarkdownBody } from './markdown/MarkdownBody';

const card = new LazyComponent(async () => (await import('../../media/DriveChatCard')).DriveChatCard);

export const preloadDriveCard = () => card.preload();

interface DriveMessageCardProps {
  share: DriveShare;
  body: ReactNode;
  context: BodyContext;
}

/**
 * Shows a card for the Drive file below the text of the message. If the app has added the file's name and link to the
 * text, they are left out.
 */
export function DriveMessageCard({ share: { file, url, note }, body, context }: DriveMessageCardProps) {
  return (
    <>
      {note === null ? body : note && <MarkdownBody {...context} text={note} />}
      <Lazy of={card} props={{ file, url, onOpen: context.openUrl }} until={null} />
    </>
  );
}
