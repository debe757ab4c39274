/*
 * Builds the first version of a task from a message, using the fields that `notepadSource`
 * prepares. Without text, the attachment names become the title.
 */
import { cutText } from '../../../common/cutText';
import { firstPlainLine } from '../../foundation/messageText/markdownToPlainText';
import { translateFormat } from '../../foundation/text/translateFormat';
import { MOST_TITLE_CHARS, type TaskDraft } from '../../tasks/tasksSlice';
import type { MessageActionContext } from '../row/messageActionContext';
import { notepadSource } from './notepadSource';

/**
 * Without a sender there is no line at all, even if the room is known.
 */
function sourceLine(sender: string, room: string): string {
  if (!sender) return '';
  return room
    ? translateFormat('create_task_from_line', { sender, room })
    : translateFormat('create_task_from_sender_line', { sender });
}

export function taskDraft(scene: MessageActionContext): TaskDraft {
  const { text, authorName, attachmentName = '', roomName = '' } = notepadSource(scene);
  const title = firstPlainLine(text) || attachmentName;
  const attachmentLine = attachmentName && translateFormat('create_task_attachment_line', { name: attachmentName });
  // One character of the limit is kept for the ellipsis. Blank parts are filtered out, so the
  // description has no stray empty paragraphs.
  return {
    title: title.length > MOST_TITLE_CHARS ? `${cutText(title, MOST_TITLE_CHARS - 1).trimEnd()}…` : title,
    description: [text, attachmentLine, sourceLine(authorName, roomName)].filter((part) => part.trim()).join('\n\n'),
    roomId: scene.msg.teamId || null,
    messageId: scene.msg.serverId || null,
  };
}
