/*
 * Collects a title, a time, a notebook and either a file or a typed text, and hands them to one of
 * two callbacks. A file goes to `onUploadFile` and the dialog closes at once. A text goes to
 * `onTranscribeText`, and the form stays open to follow `pastePhase`, so that a refusal can be
 * shown next to the text. The title and the text live in `unfinishedTextNote`, which is forgotten
 * on closing, while the other fields are local state. The outer dialog owns closing, and the form
 * reports to it whether there is text to lose.
 */
import { Alert, Button, FileInput, Select, Textarea } from '@mantine/core';
import { Upload } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { useUnfinishedEntry } from '../../composer/unsent/useUnfinishedEntry';
import { DateInput } from '../../foundation/controls/DateInput';
import { focusHalfTyped } from '../../foundation/controls/focusHalfTyped';
import { Icon } from '../../foundation/controls/Icon';
import dialog from '../../foundation/dialogs/Dialog.module.css';
import { FormDialog } from '../../foundation/dialogs/FormDialog';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { Id } from '../../server/endpoints/pathParts';
import { traceFilePicker } from '../editor/traceFilePicker';
import { maxMeetingTitleChars } from '../noteText/noteTitles';
import type { NotepadNotebook } from '../records/notebookRecords';
import type { CaptureSourceType, SubmitPhase } from '../state/captureState';
import { MakeNoteButton } from './MakeNoteButton';
import { NoteTitleInput } from './NoteTitleInput';
import { acceptedCaptureTypes, DEFAULT_LIMIT_MB, fileMimeType, maxNoteTextChars } from './noteFileTypes';
import { FORM, unfinishedTextNote } from './unfinishedNotes';
import type { UploadOptions } from './uploadAudioAsync';
import { uploadSourceTypes } from './uploadKinds';
import { useCloseAfterSubmit } from './useCloseAfterSubmit';

/**
 * Only files carry a source type.
 */
type TextOptions = Omit<UploadOptions, 'sourceType'>;

interface NewMeetingDialogProps {
  isOpen: boolean;
  notebooks?: ReadonlyArray<Pick<NotepadNotebook, 'id' | 'title'>>;
  defaultNotebookId?: Id | null;
  maxUploadSizeMb?: number;
  pastePhase?: SubmitPhase;
  pasteRejectionReason?: string;
  onUploadFile: (file: File, options: UploadOptions) => void;
  onTranscribeText: (text: string, options: TextOptions) => void;
  onPasteDismiss: () => void;
  onClose: () => void;
}

/**
 * Limits count in binary megabytes: a limit of 25 allows 26,214,400 bytes, and a file of exactly
 * that size is still accepted.
 */
const MEGABYTE = 1024 * 1024;

/** Formats a time for `<input type="datetime-local">`. */
function localMinute(now = new Date()): string {
  // `toISOString` prints UTC, so the time is first shifted to make the UTC digits equal the local
  // clock. At an offset of -120 minutes, 10:05 UTC is shifted to 12:05. The slice then cuts off
  // the seconds and the zone, which the input doesn't take.
  const local = new Date(now.getTime() - now.getTimezoneOffset() * 60_000);
  return local.toISOString().slice(0, 16);
}

/**
 * Reverses `localMinute`: a date and time without a zone is read as local time. An empty or
 * invalid value gives undefined, and the check must come first because `toISOString` throws on an
 * invalid date.
 */
function isoTime(local: string): string | undefined {
  const time = new Date(local);
  return Number.isNaN(time.getTime()) ? undefined : time.toISOString();
}

/**
 * A function, not a constant, so that the number is formatted for the language in use when the
 * text is shown.
 */
const tooLongText = () =>
  translateFormat('ai_notepad_paste_too_long', { max: maxNoteTextChars.toLocaleString(translator.language) });

/**
 * Null means that no alert appears, which covers the idle and submitting phases.
 */
function refusalText(phase: SubmitPhase, reason: string | undefined): string | null {
  if (phase === 'preflight_rejected' && reason === 'too_long') return tooLongText();
  if (phase !== 'failed') return null;
  if (reason === 'title') return translateFormat('ai_notepad_title_too_long', { max: maxMeetingTitleChars });
  return translator.__('ai_notepad_transcription_failed');
}

interface MeetingFormProps extends Omit<NewMeetingDialogProps, 'isOpen'> {
  /**
   * Tells the dialog whether the form holds text. The dialog needs this for `FormDialog`, but the
   * text is known only here.
   */
  onFilled: (hasMuch: boolean) => void;
}

function MeetingForm(props: MeetingFormProps) {
  const { notebooks = [], defaultNotebookId, maxUploadSizeMb: limit = DEFAULT_LIMIT_MB, onClose, onFilled } = props;
  // `write` receives the whole entry, so each field's handler spreads `written` first. Without
  // that, typing a title would drop the text.
  const [begun, write] = useUnfinishedEntry(unfinishedTextNote, FORM);
  const written = begun ?? { title: '', content: '' };
  const { title, content } = written;
  // A restored text opens the form on the text type, because the text field is hidden for the
  // other types.
  const [kind, setKind] = useState<CaptureSourceType>(content ? 'text' : 'audio');
  // Passed as a function, so the current time is taken once on mount and later renders don't
  // overwrite the user's choice.
  const [date, setDate] = useState(localMinute);
  const [file, setFile] = useState<File | null>(null);
  const [fileError, setFileError] = useState<string | null>(null);
  // The select works with strings. The empty string stands for no notebook, and `create` then
  // leaves the option out.
  const [notebookId, setNotebookId] = useState(String(defaultNotebookId ?? ''));
  const [isSubmitted, setSubmitted] = useState(false);
  const fields = useRef<HTMLFormElement>(null);
  // `pastePhase` also changes when `PasteTranscriptDialog` creates a note. Errors from that dialog must not appear in
  // this form.
  const phase = isSubmitted ? (props.pastePhase ?? 'idle') : 'idle';
  const isBusy = phase === 'submitting';
  const isText = kind === 'text';
  // Text typed before switching to another type is kept but doesn't count here, so it can't enable
  // the button while its field is hidden.
  const hasContent = isText && content.trim() !== '';
  // Counts the untrimmed text, which is also what `create` sends. A text of exactly the maximum
  // length passes.
  const isTooLong = content.length > maxNoteTextChars;
  const refusal = refusalText(phase, props.pasteRejectionReason);
  const { accept, hint } = uploadSourceTypes.find(({ key }) => key === kind) ?? {};
  useCloseAfterSubmit(phase, onClose);
  // Runs after rendering, because setting the parent's state during this component's render isn't
  // allowed.
  useEffect(() => onFilled(hasContent), [hasContent, onFilled]);

  // The file was checked against the previous type's formats, so it is dropped together with its
  // error. The title and the text stay.
  function chooseKind(chosen: string | null): void {
    setKind((chosen ?? 'audio') as CaptureSourceType);
    setFile(null);
    setFileError(null);
  }

  // Checks the format before the size, so a file that fails both shows only the format error.
  // Clearing the field passes null, which counts as known and small enough, and so removes both
  // the file and the error.
  function chooseFile(chosen: File | null): void {
    const isKnown = !chosen || acceptedCaptureTypes[kind].includes(fileMimeType(chosen));
    const isTooLarge = chosen !== null && chosen.size > limit * MEGABYTE;
    // A refused file never reaches the state, so the button's check for a file needs no second
    // look at `fileError`.
    setFile(isKnown && !isTooLarge ? chosen : null);
    if (!isKnown) setFileError(translator.__('ai_notepad_new_meeting_unsupported_file'));
    else setFileError(isTooLarge ? translateFormat('ai_notepad_upload_size_error', { max: limit }) : null);
  }

  function create(): void {
    // A truthy result ends the attempt before either callback runs, and the form stays as it is.
    if (focusHalfTyped(fields.current)) return;
    const occurredAt = isoTime(date);
    // Blank values are left out entirely. A title of two spaces, for example, is trimmed to
    // nothing and adds no `title` key.
    const options = {
      ...(title.trim() && { title: title.trim() }),
      ...(occurredAt && { occurredAt }),
      ...(notebookId && { notebookId }),
    };
    // A file takes precedence when there is a text as well. The text is then not sent, and
    // `onClose` forgets it.
    if (file) {
      props.onUploadFile(file, { ...options, sourceType: kind });
      onClose();
      return;
    }
    // From here on, the form trusts `pastePhase`. Without this flag, it would neither show a
    // refusal nor lock its fields.
    setSubmitted(true);
    props.onTranscribeText(content, options);
  }

  // Dismisses the shared paste state only if this form submitted something.
  function close(): void {
    if (isSubmitted) props.onPasteDismiss();
    onClose();
  }

  return (
    <form ref={fields} className={dialog.form} noValidate onSubmit={(event) => event.preventDefault()}>
      <Select
        label={translator.__('ai_notepad_source_type_label')}
        data={uploadSourceTypes.map(({ key, label }) => ({ value: key, label: translator.__(label) }))}
        allowDeselect={false}
        disabled={isBusy}
        value={kind}
        onChange={chooseKind}
      />
      <NoteTitleInput
        placeholder={translator.__('ai_notepad_title_example_placeholder')}
        disabled={isBusy}
        value={title}
        onChange={({ currentTarget }) => write({ ...written, title: currentTarget.value })}
      />
      <DateInput
        type="datetime-local"
        label={translator.__('ai_notepad_meeting_date_label')}
        disabled={isBusy}
        value={date}
        onChange={setDate}
      />
      <FileInput
        data-autofocus
        label={translator.__(isText ? 'ai_notepad_file_label' : 'ai_notepad_recording_file_label')}
        leftSection={<Icon icon={Upload} size={16} />}
        placeholder={translator.__('ai_notepad_choose_file')}
        withAsterisk={!hasContent}
        accept={accept}
        fileInputProps={{
          onClick: ({ currentTarget }) => {
            // Otherwise, the user couldn't choose a refused file again, for example after selecting its source type.
            currentTarget.value = '';
            traceFilePicker('notepad-upload-choose-file', currentTarget);
          },
        }}
        clearable
        disabled={isBusy}
        error={fileError}
        description={fileError ? undefined : translateFormat(hint ?? '', { max: limit })}
        inputWrapperOrder={['label', 'input', 'description', 'error']}
        value={file}
        onChange={chooseFile}
      />
      {isText && (
        <Textarea
          rows={6}
          label={translator.__('ai_notepad_content_label')}
          placeholder={translator.__('ai_notepad_content_placeholder')}
          withAsterisk={!file}
          readOnly={isBusy}
          error={isTooLong && tooLongText()}
          description={isTooLong ? undefined : translator.__('ai_notepad_content_hint')}
          inputWrapperOrder={['label', 'input', 'description', 'error']}
          value={content}
          onChange={({ currentTarget }) => write({ ...written, content: currentTarget.value })}
        />
      )}
      <Select
        label={translator.__('ai_notepad_notebook_label')}
        data={[
          { value: '', label: translator.__('ai_notepad_notebook_none') },
          ...notebooks.map((notebook) => ({ value: String(notebook.id), label: notebook.title })),
        ]}
        allowDeselect={false}
        disabled={isBusy}
        value={notebookId}
        onChange={(chosen) => setNotebookId(chosen ?? '')}
      />
      {refusal && (
        <Alert color={phase === 'failed' ? 'red' : 'yellow'} role="alert">
          {refusal}
        </Alert>
      )}
      <div className={dialog.buttons}>
        <Button variant="default" onClick={close}>
          {translator.__('ai_notepad_cancel')}
        </Button>
        <MakeNoteButton
          label="ai_notepad_create_meeting"
          isReady={file !== null || (hasContent && !isTooLong)}
          isBusy={isBusy}
          onClick={create}
        />
      </div>
    </form>
  );
}

/** Dialog that creates a note from a recording, a document or a text. */
export function NewMeetingDialog({ isOpen, ...form }: NewMeetingDialogProps) {
  // Held here because `FormDialog` wraps the form and needs the value as a prop.
  const [hasMuch, setHasMuch] = useState(false);
  // The form gets this function as its `onClose`, so cancelling, starting an upload and closing
  // after a submission all forget the entry too.
  const close = () => {
    unfinishedTextNote.forget();
    form.onClose();
  };
  return (
    <FormDialog
      opened={isOpen}
      hasMuch={hasMuch}
      onClose={() => {
        // Closing through `FormDialog` bypasses the form's own `close`, so the paste state is
        // dismissed here.
        if (form.pastePhase !== 'idle') form.onPasteDismiss();
        close();
      }}
      title={translator.__('ai_notepad_new_meeting_title')}
    >
      <MeetingForm {...form} onClose={close} onFilled={setHasMuch} />
    </FormDialog>
  );
}
