/*
 * Shows the saved answers and lets the user open them, remove them or load older ones. The
 * components hold no state of their own: rows, status, errors and busy keys come from `saved`, and
 * clicks are passed on through the callbacks. An error appears above the rows instead of replacing
 * them, so answers that are already loaded stay usable.
 */
import { Alert, Button } from '@mantine/core';
import { Bookmark, BookmarkX } from 'lucide-react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { ListPlaceholder } from '../../foundation/controls/ListPlaceholder';
import { markdownToPlainText } from '../../foundation/messageText/markdownToPlainText';
import { useRetryAfterOutage } from '../../foundation/session/useRetryAfterOutage';
import { translator } from '../../foundation/text/translator';
import styles from '../library/askAiLists.module.css';
import { LoadingMessage } from '../library/LoadingMessage';
import type { SavedAnswerRow } from '../service/savedAnswers';
import type { AskAiState } from '../state/askAiState';
import { savedAnswerKey } from './savedAnswerThunks';

interface SavedAnswersViewProps {
  saved: AskAiState['savedAnswers'];
  /** True while no answer can be opened, because a conversation is loading or the assistant is writing. */
  opening: boolean;
  onOpen: (row: SavedAnswerRow) => void;
  onRemove: (row: SavedAnswerRow) => void;
  /**
   * True asks for the next older page, false for the list from its start.
   */
  onLoad: (more: boolean) => void;
}

type RowProps = Pick<SavedAnswersViewProps, 'saved' | 'opening' | 'onOpen' | 'onRemove'> & { row: SavedAnswerRow };

/**
 * An unavailable answer stays in the list with a replacement title and can't be opened, but it can
 * still be removed if `canSave` is true.
 */
function SavedRow({ row, saved, opening, onOpen, onRemove }: RowProps) {
  const { available, question, excerpt, conversation_id: conversationId, turn_id: turnId } = row;
  // Opening needs both IDs. If one is missing, a click doesn't call `onOpen`, even if the row is
  // marked as available.
  const canOpen = available && Boolean(conversationId && turnId);
  // The title is shown as plain text. If nothing but white space is left of the question, the
  // general label is used, which needs `||` because an empty string isn't nullish. The label of
  // the remove button contains the title too, so that screen readers can tell the rows' buttons
  // apart.
  const title = markdownToPlainText(question).trim() || translator.__('ask_ai_saved_answer');
  return (
    <li className={styles.row}>
      <button
        type="button"
        className={styles.text}
        dir="auto"
        disabled={!available || opening}
        onClick={() => canOpen && onOpen(row)}
      >
        <span className={styles.title}>{available ? title : translator.__('ask_ai_saved_unavailable')}</span>
        {available && excerpt && <span className={styles.detail}>{markdownToPlainText(excerpt)}</span>}
      </button>
      {saved.canSave && (
        <Button
          size="xs"
          variant="subtle"
          color="gray"
          leftSection={<Icon icon={BookmarkX} size={16} />}
          aria-label={`${translator.__('ask_ai_remove_saved')}: ${title}`}
          title={translator.__('ask_ai_remove_saved')}
          // Without the spinner, users would click again on a slow network, and remove the next answer, which has moved up.
          loading={saved.busy.includes(savedAnswerKey('', '', row))}
          onClick={() => onRemove(row)}
        >
          {translator.__('chat_remove')}
        </Button>
      )}
    </li>
  );
}

/** The user's saved answers, latest first. */
export function SavedAnswersView({ saved, opening, onOpen, onRemove, onLoad }: SavedAnswersViewProps) {
  // `nextBefore` is null when there is no older page, which hides the button for loading more. An
  // empty list is announced only when the status is "loaded", so that users aren't told that they
  // have no saved answers while the list is still loading.
  const { rows, status, error, nextBefore } = saved;
  // While loading, the message takes the place of the button, so a second click can't ask for the
  // same page.
  const isLoading = status === 'loading';
  // A function is passed only while there is an error. It loads the list from the start, like the
  // retry button.
  useRetryAfterOutage(error ? () => onLoad(false) : undefined);
  return (
    <div className={styles.view}>
      <div className={styles.body}>
        {error && (
          <Alert color="red" role="alert" m="md" w="auto">
            {translator.__(error)}{' '}
            <button type="button" className={controls.link} onClick={() => onLoad(false)}>
              {translator.__('ask_ai_retry')}
            </button>
          </Alert>
        )}
        {rows.length === 0 && status === 'loaded' && (
          <ListPlaceholder state="empty" icon={Bookmark} text={translator.__('ask_ai_saved_empty')} />
        )}
        {rows.length > 0 && (
          <ul className={styles.rows}>
            {rows.map((row) => (
              <SavedRow key={row.id} row={row} saved={saved} opening={opening} onOpen={onOpen} onRemove={onRemove} />
            ))}
          </ul>
        )}
        {isLoading && <LoadingMessage />}
        {nextBefore !== null && !isLoading && (
          <Button className={styles.more} size="xs" variant="default" onClick={() => onLoad(true)}>
            {translator.__('chat_load_more')}
          </Button>
        )}
      </div>
    </div>
  );
}
