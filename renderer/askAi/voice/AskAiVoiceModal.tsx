/*
 * Shows a voice conversation in a dialog and ties the session's lifetime to the mounted content.
 * Mounting `Talk` starts a session, whose callbacks fill three pieces of React state: the current
 * phase, the transcript and the last error. Unmounting it ends the session, so closing the dialog
 * is the normal way to stop. A lock of the screen takes the same path, because it asks the parent
 * to close the dialog.
 */
import { Alert, Button } from '@mantine/core';
import { Brain, type LucideIcon, Mic, MicOff, TriangleAlert, Volume2 } from 'lucide-react';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useSelector } from 'react-redux';
import { selectSessionId } from '../../auth/authSelectors';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import { Dialog } from '../../foundation/dialogs/Dialog';
import { markdownToPlainText } from '../../foundation/messageText/markdownToPlainText';
import { platform } from '../../foundation/platform/platform';
import { translateLabel } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import styles from './AskAiVoiceModal.module.css';
import { startAskAiVoiceSession, type VoiceState } from './startAskAiVoiceSession';

interface AskAiVoiceModalProps {
  isOpen: boolean;
  onClose: () => void;
  /** Called with the last spoken question when the user wants to edit it as text. */
  onTranscript?: (text: string) => void;
  onEnded: () => void;
}

interface Said {
  role: 'user' | 'assistant';
  text: string;
  isPartial: boolean;
}

/**
 * `starting` has no icon because a spinner is shown instead. The type requires an entry here for a
 * state that is added to `VoiceState`.
 */
const icons: Record<Exclude<VoiceState, 'starting'>, LucideIcon> = {
  listening: Mic,
  thinking: Brain,
  speaking: Volume2,
  ended: MicOff,
  error: TriangleAlert,
};

/**
 * Adds a text to the transcript. If the last text is an incomplete answer, the next version of the answer replaces it.
 */
function withSaid(talk: readonly Said[], said: Said): Said[] {
  const last = talk.at(-1);
  // With the question and the partial answer "At" in the list, "At nine" takes the place of "At",
  // so two texts remain. After a final answer, a further assistant text is added as a new entry.
  const isReplaced = said.role === 'assistant' && last?.role === 'assistant' && last.isPartial;
  return [...(isReplaced ? talk.slice(0, -1) : talk), said];
}

function Transcript({ talk }: { talk: readonly Said[] }) {
  const list = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: scrolls down when the transcript grows
  useEffect(() => {
    // Effects run after the new paragraphs are in the DOM, so `scrollHeight` already includes
    // them. `withSaid` returns a new array even when it replaces a partial answer, so a growing
    // answer scrolls too.
    if (list.current) list.current.scrollTop = list.current.scrollHeight;
  }, [talk]);
  return (
    <div ref={list} className={styles.talk} aria-live="polite">
      {talk.length === 0 && <p className={styles.hint}>{translator.__('ask_ai_voice_hint')}</p>}
      {talk.map(({ role, text, isPartial }, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: texts are only added at the end
        <p key={place} dir="auto" data-role={role} data-partial={isPartial || undefined}>
          <small>{translateLabel(role === 'user' ? 'ask_ai_voice_you' : 'ask_ai_title')}</small>{' '}
          {markdownToPlainText(translator.__(text))}
        </p>
      ))}
    </div>
  );
}

/** A voice conversation. It ends when the dialog closes, which also turns off the microphone. */
function Talk({ onClose, onTranscript, onEnded }: Omit<AskAiVoiceModalProps, 'isOpen'>) {
  const token = useSelector(selectSessionId);
  const [state, setState] = useState<VoiceState>('starting');
  const [talk, setTalk] = useState<Said[]>([]);
  const [error, setError] = useState<string | null>(null);
  // An effect event calls the callback from the latest render without being a dependency. A parent
  // that passes a new inline function on a render therefore does not restart the conversation.
  const tellEnded = useEffectEvent(onEnded);
  const begin = useEffectEvent(() =>
    startAskAiVoiceSession(token, {
      onState: setState,
      onError: setError,
      onTranscript(role, text, isPartial) {
        // The last error belongs to the previous question.
        if (role === 'user') setError(null);
        // The updater form matters because the session keeps these callbacks for its whole life.
        // Reading `talk` here would give the list from the time when the session started.
        setTalk((known) => withSaid(known, { role, text, isPartial }));
      },
      onEnded: tellEnded,
    }),
  );
  const close = useEffectEvent(onClose);
  // The empty dependency list gives one session per mount. With `token` as a dependency, a changed
  // session ID would cut off the running conversation.
  useEffect(() => {
    const session = begin();
    // Otherwise, anybody near the locked computer could ask questions about the user's chats and hear the answers.
    const stopListening = platform.ipc.on('screenlock', () => close());
    return () => {
      // The lock handler is removed first, so it can't ask to close a dialog that is already going
      // away. `end` does nothing if the session has already ended by itself, for example after an
      // error.
      stopListening();
      session.end();
    };
  }, []);
  // Undefined until the first question has been recognized, which keeps the link in the footer
  // hidden.
  const question = talk.findLast(({ role }) => role === 'user')?.text;
  return (
    <>
      <div className={styles.state} data-state={state}>
        <span className={styles.orb}>
          {state === 'starting' ? <Spinner size={28} /> : <Icon icon={icons[state]} size={28} />}
        </span>
        <span role="status">{translator.__(`ask_ai_voice_${state}`)}</span>
      </div>
      {error && (
        <Alert color="red" role="alert">
          {translator.__(error)}
        </Alert>
      )}
      <Transcript talk={talk} />
      <footer className={styles.footer}>
        {question && onTranscript && (
          <button
            type="button"
            className={controls.link}
            onClick={() => {
              onTranscript(question);
              onClose();
            }}
          >
            {translator.__('ask_ai_voice_use_text')}
          </button>
        )}
        <Button color="red" data-autofocus onClick={onClose}>
          {translator.__('ask_ai_voice_end')}
        </Button>
      </footer>
    </>
  );
}

/**
 * Only `isOpen` is kept for the dialog, and the other props go to `Talk`. A click outside doesn't
 * close the dialog, so a stray click can't end the conversation.
 */
export const AskAiVoiceModal = ({ isOpen, ...talk }: AskAiVoiceModalProps) => (
  <Dialog
    opened={isOpen}
    centered
    title={translator.__('ask_ai_voice_title')}
    closeOnClickOutside={false}
    transitionProps={{ duration: 0 }}
    onClose={talk.onClose}
  >
    <Talk {...talk} />
  </Dialog>
);
