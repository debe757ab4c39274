import type { Message } from '../../server/chatAdapters/records';
import { ConnectedMessageRow } from '../row/ConnectedMessageRow';
import { messagePlainText } from '../text/messageText';
import { applyReadTicks } from './applyReadTicks';
import { DateSeparatorLine } from './DateSeparatorLine';
import { MemberUpdatesFold } from './MemberUpdatesFold';
import styles from './MessageList.module.css';
import { memberUpdatesLabel } from './memberUpdatesLabel';
import type { ListLine } from './messageListLines';
import { NewMessagesLine } from './NewMessagesLine';
import { rowProps } from './rowProps';
import { NEW_MESSAGES_LINE } from './scrollPlaces';

interface ListLineViewProps {
  line: ListLine;
  /** 0 for the line that the Tab key reaches, -1 for all others. */
  tabIndex: 0 | -1;
  currentUserId: string | number | null;
  /**
   * Server IDs of the newest message that other people have read, and of the newest one that has reached their devices.
   */
  newestRead: number | null;
  newestDelivered: number | null;
  onToggleFold: (key: string) => void;
  onRequestDelete: (message: Message) => void;
}

/** Returns the key under which the arrow keys find the line. Null for lines that they skip, such as dates. */
export function rovingKeyOf(line: ListLine): string | null {
  if (line.kind === 'fold') return line.fold.key;
  return line.kind === 'date' || line.kind === 'new' ? null : line.key;
}

/**
 * Returns the React key of a line. When a message has been sent, its own key changes. The React key must stay, so that
 * the row isn't created again.
 */
export function drawnKeyOf(line: ListLine): string {
  if (line.kind === 'message') return line.message.clientUuid ?? line.key;
  return `${line.kind} ${line.key}`;
}

export function ListLineView(props: ListLineViewProps) {
  const { line, tabIndex, currentUserId, newestRead, newestDelivered, onToggleFold, onRequestDelete } = props;
  switch (line.kind) {
    case 'date':
      return <DateSeparatorLine at={line.at} />;
    case 'new':
      return <NewMessagesLine id={NEW_MESSAGES_LINE} testId={NEW_MESSAGES_LINE} />;
    case 'fold': {
      const { key } = line.fold;
      const label = memberUpdatesLabel(line.fold);
      return (
        <MemberUpdatesFold
          label={label}
          isOpen={line.isOpen}
          onToggle={() => onToggleFold(key)}
          rowProps={rowProps(key, label, tabIndex)}
        />
      );
    }
    case 'notice': {
      const text = messagePlainText(line.message);
      return (
        <div id={line.key} dir="auto" className={`system-msg ${styles.notice}`} {...rowProps(line.key, text, tabIndex)}>
          {text}
        </div>
      );
    }
    case 'message': {
      const { message, startsRun, endsRun } = line;
      const isOwn = String(message.userId) === String(currentUserId);
      return (
        <ConnectedMessageRow
          msg={isOwn ? applyReadTicks(message, newestRead, newestDelivered) : message}
          startsRun={startsRun}
          endsRun={endsRun}
          tabIndex={tabIndex}
          onRequestDelete={onRequestDelete}
        />
      );
    }
  }
}
