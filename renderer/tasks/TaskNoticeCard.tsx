/*
 * Shows a task that was assigned in a chat message, with its due date, its origin and buttons to
 * complete or open it. Whether the task is done comes from two places: the action items in the
 * store and the result of this card's own attempt. The recipient's card therefore loads the action
 * items once the notepad is available. The sender's card has no button to complete the task and
 * loads nothing. Notepad modules that do the work are imported when they are first used.
 */
import { Button } from '@mantine/core';
import { Check, ExternalLink, SquareCheck } from 'lucide-react';
import { useCallback, useEffect, useRef, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { selectNotepadAvailable } from '../aiNotepad/selectors/selectNotepadAvailable';
import { useRestoreFocus } from '../composer/focus/useRestoreFocus';
import controls from '../foundation/controls/controls.module.css';
import { Icon } from '../foundation/controls/Icon';
import { onSingleClick } from '../foundation/controls/onSingleClick';
import { Spinner } from '../foundation/controls/Spinner';
import type { AppDispatch, AppThunk, RootState } from '../foundation/store/store';
import { translateFormat } from '../foundation/text/translateFormat';
import { translator } from '../foundation/text/translator';
import type { NotepadTask } from '../server/chatAdapters/records';
import { dueDateLabel } from './dueDateLabel';
import type { MarkDoneResult } from './markTaskNoticeDone';
import { openTasksInWeb } from './openTasksInWeb';
import styles from './TaskNoticeCard.module.css';
import { findTaskActionItem, isTaskActionItemDone } from './taskActionItems';

interface TaskNoticeCardProps {
  notice: NotepadTask;
  senderName?: string | null;
  /**
   * True on the side of the user who sent the task.
   */
  isMine: boolean;
}

/**
 * Translation keys for the results that need a message. The states `idle`, `working` and `done`
 * have no entry, so they show no alert.
 */
const problems: Partial<Record<string, string>> = {
  failed: 'ai_notepad_task_card_failed',
  not_found: 'ai_notepad_task_card_not_found',
};

/** Marks a task as done. The notepad's code is loaded only when it is needed. */
const markDone =
  (taskId: number): AppThunk<Promise<MarkDoneResult>> =>
  async (dispatch) => {
    const { markTaskNoticeDone } = await import('./markTaskNoticeDone');
    return dispatch(markTaskNoticeDone(taskId));
  };

/** Loads the user's action items, because they show whether the task was already done, for example in the notepad. */
const learnWhatIsDone = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { myActionItems } = getState().aiNotepad;
  // A chat can hold several of these cards, and each runs this when it mounts. The check spares
  // another load once the list is there or on its way.
  if (myActionItems.loaded || myActionItems.isLoading) return;
  const { loadMyActionItemsAsync } = await import('../aiNotepad/actionItems/loadActionItems');
  await dispatch(loadMyActionItemsAsync(getState().auth.sessionId));
};

const openNote =
  (noteId: number): AppThunk<Promise<unknown>> =>
  async (dispatch) => {
    const { openNoteLink } = await import('../aiNotepad/links/noteLinks');
    return dispatch(openNoteLink(noteId));
  };

/**
 * Picks the most detailed text that the data allows: an unknown sender, a name alone, or a name
 * with a link to the note.
 */
function Origin({ notice: { noteId, noteTitle }, name }: { notice: NotepadTask; name: string }) {
  const dispatch = useDispatch<AppDispatch>();
  if (!name) return translator.__('ai_notepad_task_card_from_unknown');
  // The link needs both the ID to open and the title to show.
  if (!noteId || !noteTitle) return translateFormat('ai_notepad_task_card_from', { name });
  // The placeholder is filled with itself, so it survives formatting and marks where the button
  // belongs. Example: "From {{name}} in {{note}}" with the name Ann becomes "From Ann in
  // {{note}}", which splits into "From Ann in " and an empty string. The default for `after`
  // covers a translation without the placeholder.
  const [before, after = ''] = translateFormat('ai_notepad_task_card_from_note', { name, note: '{{note}}' }).split(
    '{{note}}',
  );
  return (
    <>
      {before}
      <button
        type="button"
        className={controls.link}
        data-testid="notepad-task-card-note"
        onClick={onSingleClick(() => void dispatch(openNote(noteId)))}
      >
        {noteTitle}
      </button>
      {after}
    </>
  );
}

/** Shows a chat message that assigns a task from somebody's notes to another user. */
export function TaskNoticeCard({ notice, senderName, isMine }: TaskNoticeCardProps) {
  const dispatch = useDispatch<AppDispatch>();
  const { taskId, title, dueOn, fromUserId } = notice;
  // Only this card's own attempt. It is back at `idle` after a remount, when the store has to show
  // whether the task is done.
  const [state, setState] = useState<'idle' | 'working' | MarkDoneResult>('idle');
  const isKnownDone = useSelector((root: RootState) => isTaskActionItemDone(findTaskActionItem(root, taskId)));
  // Used only if the message has no usable sender name. A name of only spaces counts as none.
  const fromPerson = useSelector(({ peopleData }: RootState) => peopleData.peopleById.get(fromUserId ?? '')?.name);
  const card = useRef<HTMLFieldSetElement>(null);
  // When the chat opens, the app may not know yet that the user has the notepad. `canLearn` then becomes true later,
  // and the action items are loaded.
  const canLearn = useSelector(selectNotepadAvailable) && !isMine;
  // Runs again when `canLearn` changes. Repeats cost little, because the thunk returns early if
  // the items are loaded or loading.
  useEffect(() => {
    if (canLearn) void dispatch(learnWhatIsDone());
  }, [dispatch, canLearn]);
  // The "Mark done" button disappears when the task is done, so the button that opens the task gets the keyboard focus.
  const otherButton = useCallback(() => card.current?.querySelector<HTMLElement>('[data-open]'), []);
  useRestoreFocus(state === 'working', otherButton);

  // Either source is enough, so the card also changes when the task is completed elsewhere in the
  // app.
  const isDone = isKnownDone || state === 'done';
  const isWorking = state === 'working';
  // Empty without a valid date. The card then leaves out the separator dot as well.
  const due = dueDateLabel(dueOn);
  // A done task hides an older error, for example when an attempt here failed and the item was
  // then completed in the notepad.
  const problem = isDone ? undefined : problems[state];
  const finish = async () => {
    // Set before waiting, so that the button is disabled and shows the spinner during the request.
    // The result then replaces this state, and after `failed` or `not_found` the button can be
    // used again.
    setState('working');
    setState(await dispatch(markDone(taskId)));
  };
  return (
    <fieldset
      ref={card}
      className={styles.card}
      data-testid="notepad-task-card"
      data-done={isDone || undefined}
      aria-label={translateFormat('ai_notepad_task_card_label', { title })}
    >
      <span className={styles.heading}>
        <Icon icon={SquareCheck} size={15} />
        {translator.__(isMine ? 'ai_notepad_task_card_heading_sent' : 'ai_notepad_task_card_heading')}
      </span>
      <span className={styles.title} dir="auto">
        {title}
      </span>
      <span className={styles.from}>
        {due && `${translateFormat('ai_notepad_task_card_due', { date: due })} · `}
        <Origin notice={notice} name={senderName?.trim() || fromPerson || ''} />
      </span>
      <span className={styles.buttons}>
        {!isMine && isDone && (
          <output className={styles.done} data-testid="notepad-task-card-done">
            <Icon icon={Check} size={16} />
            {translator.__('ai_notepad_task_card_done')}
          </output>
        )}
        {!isMine && !isDone && (
          <Button
            size="xs"
            data-testid="notepad-task-card-mark-done"
            disabled={isWorking}
            leftSection={isWorking ? <Spinner size={14} /> : <Icon icon={Check} size={14} />}
            onClick={onSingleClick(() => void finish())}
          >
            {translator.__('ai_notepad_task_card_mark_done')}
          </Button>
        )}
        <Button
          size="xs"
          variant="default"
          data-open
          data-testid="notepad-task-card-open"
          leftSection={<Icon icon={ExternalLink} size={14} />}
          onClick={onSingleClick(() => void dispatch(openTasksInWeb(`/apps/tasks/my_tasks/${taskId}`)))}
        >
          {translator.__('ai_notepad_task_card_open')}
        </Button>
      </span>
      {problem && (
        <span role="alert" className={styles.problem}>
          {translator.__(problem)}
        </span>
      )}
    </fieldset>
  );
}
