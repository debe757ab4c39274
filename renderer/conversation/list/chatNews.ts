import { isWindowFocused } from '../../foundation/isWindowFocused';
import type { RootState } from '../../foundation/store/store';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import { senderRecord } from '../row/parts/senderRecord';
import { isVisibleMessage } from './isVisibleMessage';
import { messageRowLabel } from './messageRowLabel';

/** What comes within this time is said together: nobody can listen to a flood. */
const PAUSE_MS = 3000;
const MOST_READ_OUT = 3;
/** Nobody can stop what is read out by itself; the row has all of it. */
const MOST_CHARS = 300;

export interface ChatNews {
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
 * What is said of a chat while it is open. Who is in another window has the desktop's notifications for what comes; what
 * could not be sent waits for them.
 */
export function chatNews(getState: () => RootState, say: (text: string) => void): ChatNews {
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
    // The announcement is taken away again, or it would be found beside the message by whoever reads on.
    say(text);
    if (text) pause = setTimeout(tell, PAUSE_MS);
  };
  const tellSoon = () => {
    // Later than all else that the event changes in the message.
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
