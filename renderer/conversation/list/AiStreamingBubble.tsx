import { useSelector } from 'react-redux';
import type { RootState } from '../../foundation/store/store';
import { selectAiStream } from '../../realtime/state/tarnisRealtimeSelectors';
import type { AiAffordances as Affordances } from '../../server/chatAdapters/records';
import { AuthorAvatar } from '../row/AuthorAvatar';
import { AiAffordances } from '../row/parts/AiAffordances';
import styles from './MessageList.module.css';

const FACE_SIZE = 32;

/** The marks of headings and bold text. The finished message is formatted instead. */
const MARKS = /^#{1,6} |\*\*/gm;

interface AiStreamingBubbleProps {
  roomId: number | null;
  isGroupChat: boolean;
}

/** Shows the answer of the AI while it is being written. It disappears when the finished message arrives. */
export function AiStreamingBubble({ roomId, isGroupChat }: AiStreamingBubbleProps) {
  const stream = useSelector((state: RootState) => selectAiStream(state, roomId));
  if (!stream) return null;
  const provenance = stream.provenance as Affordances['provenance'];
  return (
    <div className={styles.stream} data-ai-streaming="true">
      {isGroupChat && (
        <AuthorAvatar
          author={{ userId: Number(stream.userId) || null, userName: stream.name, userImage: null }}
          size={FACE_SIZE}
        />
      )}
      <div className={styles.streamBubble}>
        {isGroupChat && <b>{stream.name}</b>}
        {stream.text
          .replace(MARKS, '')
          .split('\n')
          .map((line, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: lines are only added
            <div key={index} dir="auto">
              {line || ' '}
            </div>
          ))}
        {provenance && <AiAffordances affordances={{ provenance }} />}
      </div>
    </div>
  );
}
