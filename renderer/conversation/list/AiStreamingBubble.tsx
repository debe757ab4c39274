import { ProfileImageContainer } from '../../foundation/controls/ProfileImageContainer';
import type { AiAffordances as Affordances, Person } from '../../server/chatAdapters/records';
import { AiAffordances } from '../row/parts/AiAffordances';
import styles from './MessageList.module.css';

interface AiStreamingBubbleProps {
  name: string;
  text: string;
  user?: Person;
  isGroupChat: boolean;
  aiAffordances?: Affordances;
  currentUserId?: number | null;
}

/** An answer while it is being written; the finished message takes its place. */
export function AiStreamingBubble(props: AiStreamingBubbleProps) {
  const { name, text, user, isGroupChat, aiAffordances, currentUserId } = props;
  return (
    <div className={styles.stream} data-ai-streaming="true">
      {isGroupChat && (
        <ProfileImageContainer name={user?.name || name} photo={user?.photo} defaultImage={user?.hasDefaultImage} />
      )}
      <div className={styles.streamBubble}>
        {isGroupChat && <b>{name}</b>}
        {text.split('\n').map((line, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: lines are only added
          <div key={index} dir="auto">
            {line || ' '}
          </div>
        ))}
        {aiAffordances && <AiAffordances affordances={aiAffordances} currentUserId={currentUserId} />}
      </div>
    </div>
  );
}
