/*
 * Lets the user pick a chat and opens the answer there as a draft. The answer is converted once,
 * and the same text feeds the preview and the draft. `useShareTargets` supplies the rooms for the
 * typed text, a click stores one in `chosen`, and `openDraft` passes its id to the store's
 * operation. The `isOpen` ref connects closing with an operation that is still running, so a late
 * result neither changes the state nor closes the dialog twice.
 */
import { Button, TextInput } from '@mantine/core';
import { useEffect, useRef, useState } from 'react';
import { useDispatch } from 'react-redux';
import { AssistMarkdownPreview } from '../../composer/formatOffer/AssistMarkdownPreview';
import type { ForwardTarget } from '../../conversation/forward/forwardState';
import controls from '../../foundation/controls/controls.module.css';
import { Spinner } from '../../foundation/controls/Spinner';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialogStyles from '../../foundation/dialogs/Dialog.module.css';
import { log } from '../../foundation/log/log';
import type { AppDispatch } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { describeFailure, toServerRefusal } from '../../server/chatAdapters/failures';
import { openAskAiChatDraftAsync } from '../chat/openAskAiChatDraftAsync';
import { answerToMessage } from './htmlToMarkdown';
import styles from './ShareAnswerToChat.module.css';
import { useShareTargets } from './useShareTargets';

interface ShareAnswerToChatProps {
  /** The answer in the two formats that the copy button puts on the clipboard. */
  answer: { text: string; html: string };
  /**
   * Called when the user dismisses the dialog and also after the draft was opened.
   */
  onClose: () => void;
}

/**
 * Prefers the server's own message, then the message of an `Error`. An `Error` with an empty
 * message, or a thrown value of another type, gets the general translated text.
 */
const reasonOf = (failure: unknown): string =>
  toServerRefusal(failure).message ??
  ((failure instanceof Error && failure.message) || translator.__('ask_ai_share_failed'));

interface TargetListProps {
  targets: readonly ForwardTarget[];
  chosenRoomId: number | undefined;
  isDisabled: boolean;
  onChoose: (target: ForwardTarget) => void;
}

/**
 * A blocked room stays in the list with its reason but can't be clicked, so the user sees why it
 * isn't available. `isDisabled` locks all rooms while a draft is being opened.
 */
const TargetList = ({ targets, chosenRoomId, isDisabled, onChoose }: TargetListProps) => (
  <div className={styles.targets}>
    {targets.map((target) => (
      <button
        key={target.roomId}
        type="button"
        className={styles.target}
        aria-pressed={target.roomId === chosenRoomId}
        disabled={isDisabled || target.blockedReason !== null}
        dir="auto"
        onClick={() => onChoose(target)}
      >
        {target.kind === 'channel' ? `# ${target.name}` : target.name}
        {target.blockedReason && <small>{target.blockedReason}</small>}
      </button>
    ))}
  </div>
);

/** Dialog to copy an answer to the draft of a chat, where the user can change and send it. */
export function ShareAnswerToChat({ answer, onClose }: ShareAnswerToChatProps) {
  const dispatch = useDispatch<AppDispatch>();
  // The function form converts the HTML for the first render and not again on each keystroke in
  // the search field. A later change of `answer` has no effect on an open dialog.
  const [draft] = useState(() => answerToMessage(answer));
  const [chosen, setChosen] = useState<ForwardTarget | null>(null);
  const [isOpening, setOpening] = useState(false);
  const [failure, setFailure] = useState<string | null>(null);
  const { query, found, isSearching, setQuery, searchNow } = useShareTargets();
  // A ref and not state, because the callback passed to the store must read the current value.
  // State would be frozen at the render in which `openDraft` was created.
  const isOpen = useRef(true);
  useEffect(() => {
    // Needed although the ref starts as true. In development, React's strict mode runs the cleanup
    // and then the effect again on the same ref, which would otherwise stay false.
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);

  const close = () => {
    // Set before `onClose`, so that a running operation sees the closing at once and not only when
    // the component is removed.
    isOpen.current = false;
    onClose();
  };
  // A new text brings other rooms. If the choice stayed, the button could open a room that is no
  // longer in the list. The old failure goes too, because it would hide an error of the new
  // search.
  const search = (text: string) => {
    setQuery(text);
    setChosen(null);
    setFailure(null);
  };
  const openDraft = async ({ roomId }: ForwardTarget) => {
    if (isOpening) return;
    setOpening(true);
    setFailure(null);
    let reason: string | null = null;
    try {
      // The last argument lets the operation ask whether the dialog is still open. It can fail in
      // two ways: a false result gets the general text, and an exception gets the text from
      // `reasonOf`.
      const isOpened = await dispatch(openAskAiChatDraftAsync(roomId, draft, () => isOpen.current));
      if (!isOpened) reason = translator.__('ask_ai_share_failed');
    } catch (thrown) {
      log.warn('[askAi/share-draft]', describeFailure(thrown));
      reason = reasonOf(thrown);
    }
    // After closing, `onClose` has already been called or the component is gone, so nothing more
    // may happen here.
    if (!isOpen.current) return;
    setOpening(false);
    // After a failure, the dialog and the chosen room stay, so the same button can try again.
    if (reason) setFailure(reason);
    else close();
  };

  const targets = found?.targets ?? [];
  // A failure to open the draft takes precedence over a search error. The link to try again
  // repeats the search, so it appears only when no rooms are listed.
  const error = failure ?? found?.error;
  return (
    <Dialog
      opened
      size="lg"
      className={styles.dialog}
      transitionProps={{ duration: 0 }}
      onClose={close}
      title={<span className={dialogStyles.title}>{translator.__('ask_ai_share_to_chat')}</span>}
    >
      <p className={styles.hint}>{translator.__('ask_ai_share_hint')}</p>
      <TextInput
        data-autofocus
        type="search"
        label={translator.__('ask_ai_share_choose')}
        placeholder={translator.__('ask_ai_share_search')}
        maxLength={100}
        value={query}
        disabled={isOpening}
        onChange={(event) => search(event.currentTarget.value)}
      />
      {chosen && <p>{translator.__('ask_ai_share_selected').replace('{name}', () => chosen.name)}</p>}
      {isSearching && (
        <p className={styles.busy} role="status">
          <Spinner size={16} />
          {translator.__('ask_ai_loading')}
        </p>
      )}
      <TargetList targets={targets} chosenRoomId={chosen?.roomId} isDisabled={isOpening} onChoose={setChosen} />
      {found && !error && targets.length === 0 && <p>{translator.__('ask_ai_share_no_chats')}</p>}
      {error && (
        <p className={styles.error} role="alert">
          {error}{' '}
          {targets.length === 0 && (
            <button type="button" className={controls.link} onClick={() => searchNow()}>
              {translator.__('try_again')}
            </button>
          )}
        </p>
      )}
      <h3 className={styles.label}>{translator.__('ask_ai_share_preview')}</h3>
      <AssistMarkdownPreview text={draft} testId="share-preview" />
      <div className={`${dialogStyles.buttons} ${styles.buttons}`}>
        <Button variant="default" onClick={close}>
          {translator.__('cancel_word')}
        </Button>
        <Button
          loading={isOpening}
          disabled={!chosen || !draft.trim()}
          data-testid="share-open-draft"
          onClick={() => chosen && void openDraft(chosen)}
        >
          {translator.__('ask_ai_share_open_draft')}
        </Button>
      </div>
    </Dialog>
  );
}
