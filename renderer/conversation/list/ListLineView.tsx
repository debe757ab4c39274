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
import { NEW_MESSAGES_LINE } from './scrollPositions';

interface ListLineViewProps {
  line: ListLine;
  /** 0 for the line that the Tab key reaches, -1 for all others. */
  tabIndex: 0 | -1;
  currentUserId: string | number | null;
  /**
   * Server ID of the newest message that another person has read. `newestDelivered` is the same for messages that have
   * reached another person's device.
   */
  newestRead: number | null;
  newestDelivered: number | null;
  onToggleFold: (key: string) => void;
  onRequestDelete: (message: Message) => void;
}

/** Returns the key of a line that the user can reach with the arrow keys. Null for other lines, such as dates. */
export function rovingKeyOf(line: ListLine): string | null {
  if (line.kind === 'fold') return line.fold.key;
  return line.kind === 'date' || line.kind === 'new' ? null : line.key;
}

/**
 * Returns the React key of a line. A message's ID changes when it has been sent, but its React key must not, because
 * React would then create the row again.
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
        <div id={line.key} className={`system-msg ${styles.notice}`} {...rowProps(line.key, text, tabIndex)}>
          <i>{text}</i>
        </div>
      );
    }
    case 'message': {
      const { message, startsRun, endsRun, showsTime } = line;
      const isOwn = String(message.userId) === String(currentUserId);
      return (
        <ConnectedMessageRow
          msg={isOwn ? applyReadTicks(message, newestRead, newestDelivered) : message}
          startsRun={startsRun}
          endsRun={endsRun}
          showsTime={showsTime}
          tabIndex={tabIndex}
          onRequestDelete={onRequestDelete}
        />
      );
    }
  }
}
