import { isWindowFocused } from '../../foundation/isWindowFocused';
import type { RootState } from '../../foundation/store/store';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import { senderRecord } from '../row/parts/senderRecord';
import { isVisibleMessage } from './isVisibleMessage';
import { messageRowLabel } from './messageRowLabel';

/** Milliseconds between two announcements. Messages that arrive in between are announced together. */
const PAUSE_MS = 3000;
const MOST_READ_OUT = 3;
/** Maximum number of characters of a message that are announced. Users can read the whole message in the list. */
const MOST_CHARS = 300;

export interface MessageAnnouncer {
  arrived(key: string): void;
  failed(key: string): void;
  end(): void;
}

function labelsOf(keys: readonly string[], { messages, peopleData, auth }: RootState): string[] {
  return keys.flatMap((key) => {
    const message = messages.byId.get(key);
    if (!isVisibleMessage(message)) return [];
    const isOwn = String(message.userId) === String(auth.currentUserId);
    const { name } = senderRecord(peopleData.peopleById, message);
    return messageRowLabel(message, { isOwn, name, mostChars: MOST_CHARS });
  });
}

const joined = (labels: readonly string[], counted: string): string =>
  labels.length > MOST_READ_OUT ? counted : labels.join('\n');

/**
 * Tells screen readers about new and failed messages of the open chat. While another window has the focus, new messages
 * are skipped, because desktop notifications announce them. Failed ones are announced when the user returns.
 */
export function createMessageAnnouncer(getState: () => RootState, say: (text: string) => void): MessageAnnouncer {
  let arrived: string[] = [];
  let failed: string[] = [];
  let pause: ReturnType<typeof setTimeout> | null = null;

  const tell = () => {
    pause = null;
    const come = arrived;
    arrived = [];
    if (!isWindowFocused()) return say('');
    const messages = labelsOf(come, getState());
    const failures = labelsOf(failed, getState());
    failed = [];
    const count = messages.length;
    const texts = [
      joined(messages, fillTemplate('chat_n_new_messages', { count })),
      joined(failures, translator.__('send_failed')),
    ];
    const text = texts.filter(Boolean).join('\n');
    // The announcement is removed after a pause. Otherwise, a screen reader would find the text twice: in the
    // announcement and in the message.
    say(text);
    if (text) pause = setTimeout(tell, PAUSE_MS);
  };
  const tellSoon = () => {
    // Waits until the push event has been handled completely, because this can still change the message.
    pause ??= setTimeout(tell);
  };
  const onFocus = () => failed.length > 0 && tellSoon();
  window.addEventListener('focus', onFocus);

  return {
    arrived(key) {
      arrived.push(key);
      tellSoon();
    },
    failed(key) {
      failed.push(key);
      tellSoon();
    },
    end() {
      window.removeEventListener('focus', onFocus);
      if (pause) clearTimeout(pause);
    },
  };
}
