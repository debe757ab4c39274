/*
 * Draws the page of a note that is being recorded or saved: a header with title, status, time and
 * buttons, then notices, the editor's toolbar, the editor and the transcript at the side. It keeps
 * no recording state of its own. The values arrive ready for display, and clicks go back through
 * the callbacks in the props. `RecordingNoteView` passes its whole props on to `Controls` and
 * `Notices`, which pick what they need, so a new value reaches them without extra wiring.
 */
import { Button, Progress } from '@mantine/core';
import { CircleAlert, Download, MicOff, Pause, PhoneCall, Play, ScrollText, Square, TriangleAlert } from 'lucide-react';
import type { MouseEvent, ReactNode, Ref } from 'react';
import { formatAcceleratorLabel } from '../../../../common/accelerators';
import { captureAccelerators } from '../../../../common/zozuri/captureKeys';
import { Icon } from '../../../foundation/controls/Icon';
import { onSingleClick } from '../../../foundation/controls/onSingleClick';
import { translator } from '../../../foundation/text/translator';
import { NoteStatusChip } from '../../controls/NoteStatusChip';
import { useTextOverflow } from '../../controls/useTextOverflow';
import page from '../../detail/NotePage.module.css';
import { NoteSide } from '../../detail/NoteSide';
import styles from './RecordingNote.module.css';
import type { RecordingFix, RecordingIssue, RecordingNoteValues } from './recordingNoteValues';

/**
 * Combines the values from `recordingNoteValues`, which the parent spreads into the props, with
 * the callbacks and the two prepared elements.
 */
interface RecordingNoteViewProps extends RecordingNoteValues {
  transcriptOpen: boolean;
  onPauseToggle: () => void;
  onStop: () => void;
  /**
   * Answers the question about the ended call without stopping the recording.
   */
  onKeepRecording: () => void;
  onDismissSecondCall: () => void;
  /**
   * Gets the `fix` of the issue whose button was clicked. The parent decides what to do for it.
   */
  onFix: (fix: RecordingFix) => void;
  onRetry: () => void;
  onToggleTranscript: () => void;
  /** Receives the element in which the editor shows its toolbar. */
  toolbarRef: Ref<HTMLDivElement>;
  /**
   * This and `drawer` come as elements that the parent has memoized. As long as they are the same
   * objects, React can skip them when this view is rendered again for the clock. Creating them
   * here would lose that.
   */
  editor: ReactNode;
  drawer: ReactNode;
}

/**
 * Looks the text up during rendering, not once when the module is loaded.
 */
const say = (key: string) => translator.__(key);

/** Leaves the keyboard focus in the note. Otherwise, Enter would press the button again, or do nothing. */
const keepFocus = (event: MouseEvent) => event.preventDefault();

/**
 * Shows the full title as a tooltip only if it is cut off. The direction follows the title's own
 * text, so a right-to-left title is displayed correctly in a left-to-right interface.
 */
function Title({ title }: { title: string }) {
  const [element, isCut] = useTextOverflow<HTMLHeadingElement>(title);
  return (
    <h2 ref={element} className={styles.title} title={isCut ? title : undefined} dir="auto">
      {title}
    </h2>
  );
}

/**
 * Pausing and stopping are possible only while the recording is live. Afterwards, for example
 * while the meeting is being saved, just the transcript button is left.
 */
function Controls(props: RecordingNoteViewProps) {
  const { live, paused, transcriptOpen, onPauseToggle, onStop, onToggleTranscript } = props;
  // The labels come from the same `captureAccelerators` for the tooltip and for
  // `aria-keyshortcuts`, so the two can't differ.
  const pauseKeys = formatAcceleratorLabel(captureAccelerators.pause);
  const stopKeys = formatAcceleratorLabel(captureAccelerators.stop);
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would add a border and suggest a form
    <div className={styles.controls} role="group" aria-label={say('ai_notepad_recording_controls_aria')}>
      {live && (
        <>
          <Button
            size="xs"
            variant="default"
            title={pauseKeys}
            aria-keyshortcuts={pauseKeys}
            leftSection={<Icon icon={paused ? Play : Pause} size={14} />}
            onMouseDown={keepFocus}
            onClick={onSingleClick(onPauseToggle)}
          >
            {say(paused ? 'ai_notepad_recording_resume' : 'ai_notepad_recording_pause')}
          </Button>
          <Button
            size="xs"
            className={styles.stop}
            title={stopKeys}
            aria-keyshortcuts={stopKeys}
            leftSection={<Icon icon={Square} size={12} fill="currentColor" />}
            onMouseDown={keepFocus}
            onClick={onSingleClick(onStop)}
          >
            {say('ai_notepad_stop_and_write_notes')}
          </Button>
        </>
      )}
      <Button
        size="xs"
        className={page.toggle}
        variant={transcriptOpen ? 'light' : 'default'}
        aria-label={say('ai_notepad_tab_transcript')}
        aria-pressed={transcriptOpen}
        title={say(transcriptOpen ? 'ai_notepad_hide_transcript' : 'ai_notepad_show_transcript')}
        leftSection={<Icon icon={ScrollText} size={14} />}
        onMouseDown={keepFocus}
        onClick={onToggleTranscript}
      >
        <span className={page.toggleWords}>{say('ai_notepad_tab_transcript')}</span>
      </Button>
    </div>
  );
}

/**
 * Asks whether to stop after the call has ended. Its stop button uses the same callback as the one
 * in `Controls`. The countdown has its own live region, so that a screen reader can announce its
 * changes without the rest of the row. The heading's ID is fixed, so only one such question may be
 * on the page at a time.
 */
function Question({ question, onStop, onKeepRecording }: RecordingNoteViewProps) {
  if (!question) return null;
  return (
    <div className={styles.row} data-tone="warning" role="alertdialog" aria-labelledby="recording-question">
      <Icon icon={CircleAlert} />
      <div className={styles.text}>
        <strong id="recording-question">{say('ai_notepad_call_ended_question')}</strong>
        <span>
          {question.detail} <span aria-live="polite">{question.countdown}</span>
        </span>
      </div>
      <Button size="xs" onMouseDown={keepFocus} onClick={onSingleClick(onStop)}>
        {say('ai_notepad_stop_and_write_notes')}
      </Button>
      <Button size="xs" variant="default" onMouseDown={keepFocus} onClick={onSingleClick(onKeepRecording)}>
        {say('ai_notepad_keep_recording')}
      </Button>
    </div>
  );
}

/**
 * Shows one problem, with a button if something can be done about it. A `progress` of null means
 * no bar, whereas 0 shows an empty one, so the check must not be shortened to a test for
 * truthiness.
 */
function Issue({ issue, onFix }: { issue: RecordingIssue; onFix: RecordingNoteViewProps['onFix'] }) {
  const { tone, text, progress, action } = issue;
  return (
    <div className={styles.row} data-tone={tone} role="status">
      <Icon icon={tone === 'info' ? Download : TriangleAlert} />
      <div className={styles.text}>
        {text}
        {progress !== null && <Progress value={progress} size="xs" aria-label={text} />}
      </div>
      {action && (
        <Button size="xs" variant="default" onMouseDown={keepFocus} onClick={onSingleClick(() => onFix(action.fix))}>
          {action.label}
        </Button>
      )}
    </div>
  );
}

/**
 * The notices don't exclude each other: a question, several issues and a failed save can be
 * visible together, in this order. Silent warnings use their text as the key, so two equal texts
 * must not be in the list. The failed save has the role `alert`, which screen readers announce at
 * once, while the role `status` waits for a pause.
 */
function Notices(props: RecordingNoteViewProps) {
  const { secondCall, issues, silentWarnings, saveFailed, onDismissSecondCall, onFix, onRetry } = props;
  return (
    <div className={styles.notices}>
      <Question {...props} />
      {secondCall && (
        <div className={styles.row} data-tone="info" role="status">
          <Icon icon={PhoneCall} />
          <div className={styles.text}>{secondCall}</div>
          <Button size="xs" variant="default" onMouseDown={keepFocus} onClick={onSingleClick(onDismissSecondCall)}>
            {say('ai_notepad_dismiss_warning')}
          </Button>
        </div>
      )}
      {issues.map((issue) => (
        <Issue key={issue.key} issue={issue} onFix={onFix} />
      ))}
      {silentWarnings.map((text) => (
        <div key={text} className={styles.row} data-tone="warning" data-small role="status">
          <Icon icon={MicOff} size={14} />
          {text}
        </div>
      ))}
      {saveFailed && (
        <div className={styles.row} data-tone="danger" role="alert">
          <Icon icon={TriangleAlert} />
          <div className={styles.text}>{saveFailed}</div>
          <Button size="xs" variant="default" onClick={onSingleClick(onRetry)}>
            {say('ai_notepad_retry')}
          </Button>
        </div>
      )}
    </div>
  );
}

/**
 * While paused, the word for it replaces the status chip, but the elapsed time stays visible. The
 * drawer is mounted only while the transcript is open, so closing it discards the state of its
 * components.
 */
export function RecordingNoteView(props: RecordingNoteViewProps) {
  const { title, status, paused, elapsed, elapsedLabel, timeLeft, transcriptOpen, toolbarRef, editor, drawer } = props;
  // The toolbar's element is rendered unconditionally. If it were removed for a while, its ref
  // would receive null, and the editor would lose the place for its toolbar.
  return (
    <article className={page.page} aria-label={title} data-testid="notepad-recording">
      <header className={styles.head}>
        <div className={page.title}>
          <Title title={title} />
          <div className={styles.status}>
            {paused ? (
              <span className={styles.paused}>{say('ai_notepad_recording_paused')}</span>
            ) : (
              <NoteStatusChip status={status} />
            )}
            <span role="timer" aria-label={elapsedLabel} className={styles.elapsed}>
              {elapsed}
            </span>
            {timeLeft && <span>{timeLeft}</span>}
          </div>
        </div>
        <Controls {...props} />
      </header>
      <Notices {...props} />
      <div className={styles.toolbar} ref={toolbarRef} />
      <div className={page.content}>
        <div className={styles.body}>
          <div className={styles.sheet}>{editor}</div>
        </div>
        {transcriptOpen && <NoteSide>{drawer}</NoteSide>}
      </div>
    </article>
  );
}
