import type { ReactNode } from 'react';
import type { DriveShare } from '../text/parseDriveShare';
import type { BodyContext } from './BodyContext';
import { Late, LateComponent } from './markdown/LateComponent';
import { MarkdownBody } from './markdown/MarkdownBody';

const card = new LateComponent(async () => (await import('../../media/DriveChatCard')).DriveChatCard);

export const preloadDriveCard = () => card.preload();

interface DriveMessageCardProps {
  share: DriveShare;
  /** The message as it looks without the card. Shown above the card if the message also contains other text. */
  body: ReactNode;
  context: BodyContext;
}

/** Shows the sender's comment above the card. The name and link of the file are left out, because the card has them. */
export function DriveMessageCard({ share: { file, url, note }, body, context }: DriveMessageCardProps) {
  return (
    <>
      {note === null ? body : note && <MarkdownBody {...context} text={note} />}
      <Late of={card} props={{ file, url, onOpen: context.openUrl }} until={null} />
    </>
  );
}
