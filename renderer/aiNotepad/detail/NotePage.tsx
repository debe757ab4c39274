import { Button } from '@mantine/core';
import { ScrollText, TriangleAlert } from 'lucide-react';
import { type ReactNode, useMemo, useRef, useState } from 'react';
import { useStore } from 'react-redux';
import { Icon } from '../../foundation/controls/Icon';
import type { RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { Id } from '../../server/endpoints/pathParts';
import { NoteTitleEditor } from '../controls/NoteTitleEditor';
import { focusTextIn } from '../editor/focusText';
import { ShownNoteAudioOverview } from '../media/AudioOverviewPlayer';
import { isNamed, noteTitleFromHtml, textMatchesTitle } from '../noteText/noteTitles';
import type { NotepadMeeting } from '../records/meetingRecords';
import { selectNoteHtml } from '../selectors/contentSelectors';
import { RetryButton } from './artifactPlaceholders';
import { type HeaderActions, isAiNote } from './headerMenuItems';
import { MeetingHeaderActions } from './MeetingHeaderActions';
import { MeetingSections, type MeetingSectionsProps } from './MeetingSections';
import { NoteMeta } from './NoteMeta';
import styles from './NotePage.module.css';
import { NoteSaveStatus } from './NoteSaveStatus';
import { NoteSide } from './NoteSide';
import { processingFailureText } from './processingFailureText';

interface NotePageProps {
  meeting: NotepadMeeting;
  /** True while the note is being deleted or restored. */
  isLeaving: boolean;
  notebook: { id: Id | null; name: string } | null;
  onOpenNotebook?: (id: Id) => void;
  /** Undefined when the title is read-only. */
  onRename?: (title: string) => void;
  actions: HeaderActions;
  sections: Omit<MeetingSectionsProps, 'meeting' | 'noteToolbar' | 'pageHeader'>;
  /** The transcript and the AI panel are shown next to the note. If both are open, only the transcript is visible. */
  transcriptDrawer: ReactNode;
  transcriptOpen: boolean;
  onToggleTranscript: () => void;
  askAiPanel: ReactNode;
  askAiOpen: boolean;
  /** Error message for a failure that only this app knows about, for example an interrupted upload. */
  failure?: string;
  chatOffer: ReactNode;
  /** Plays the audio overview each time this number increases. */
  audioOverviewPlayNonce: number;
}

const TITLE_ID = 'notepad-title';
const titleOf = ({ title }: NotepadMeeting) => (title?.trim() ? title : translator.__('ai_notepad_untitled_note'));

/** False when the note has no title, or when its text already starts with the title, as in most typed notes. */
function needsTitle({ title, notes_html: saved }: NotepadMeeting, typed: string): boolean {
  if (!isNamed(title) || title.trim() === translator.__('ai_notepad_untitled_note')) return false;
  if (typeof saved !== 'string' || textMatchesTitle(noteTitleFromHtml(saved), title)) return false;
  // While the text is being saved, the title can already belong to the new text, or be a half-typed first line: "Call w"
  // for "Call with Peter".
  return typed === saved || !textMatchesTitle(noteTitleFromHtml(typed), `${title}…`);
}

interface HeadProps extends NotePageProps {
  /** Moves the keyboard focus from the title to the text. False when the text is read-only. */
  onWriteOn: () => boolean;
}

/** Header of a typed note, which looks like a document. */
function DocumentHead({ meeting, notebook, onOpenNotebook, onRename, onWriteOn }: HeadProps) {
  const { getState } = useStore<RootState>();
  const hasText = typeof meeting.notes_html === 'string';
  // Decides only once whether to show the title. It would move the text if it appeared while the user types.
  // biome-ignore lint/correctness/useExhaustiveDependencies: decided once for each note, after its text has been loaded
  const hadTitle = useMemo(() => needsTitle(meeting, selectNoteHtml(getState(), meeting.id)), [hasText]);
  // The text on this device may be older than the title, if a colleague has changed its first line. When the latest text
  // arrives, the title would be there twice.
  const isRepeated = useRef(false);
  isRepeated.current ||= hasText && !needsTitle(meeting, meeting.notes_html ?? '');
  const hasTitle = hadTitle && !isRepeated.current;
  return (
    <div className={styles.pageHead}>
      {hasTitle && (
        <NoteTitleEditor
          id={TITLE_ID}
          level={1}
          title={titleOf(meeting)}
          onRename={onRename}
          onWriteOn={onWriteOn}
          className={styles.pageTitle}
        />
      )}
      <NoteMeta meeting={meeting} notebook={notebook} onOpenNotebook={onOpenNotebook} />
    </div>
  );
}

/** Header of AI notes, and of any note in the trash. */
function MeetingHead(props: HeadProps) {
  const { meeting, notebook, onOpenNotebook, onRename, actions, transcriptOpen, onToggleTranscript } = props;
  const isInTrash = Boolean(meeting.deleted_at);
  return (
    <header className={styles.head}>
      <div className={styles.title}>
        <NoteTitleEditor
          id={TITLE_ID}
          title={titleOf(meeting)}
          onRename={isInTrash ? undefined : onRename}
          onWriteOn={props.onWriteOn}
          className={styles.titleText}
        />
        <NoteMeta
          meeting={meeting}
          notebook={notebook}
          onOpenNotebook={onOpenNotebook}
          showStatus={isAiNote(meeting)}
        />
      </div>
      {!isInTrash && (
        <Button
          size="xs"
          className={styles.toggle}
          aria-label={translator.__('ai_notepad_tab_transcript')}
          variant={transcriptOpen ? 'light' : 'default'}
          aria-pressed={transcriptOpen}
          title={translator.__(transcriptOpen ? 'ai_notepad_hide_transcript' : 'ai_notepad_show_transcript')}
          leftSection={<Icon icon={ScrollText} size={14} />}
          data-testid="notepad-transcript-toggle"
          onClick={onToggleTranscript}
        >
          <span className={styles.toggleWords}>{translator.__('ai_notepad_tab_transcript')}</span>
        </Button>
      )}
      <MeetingHeaderActions meeting={meeting} {...actions} />
    </header>
  );
}

function Failure({ meeting, sections, failure }: NotePageProps) {
  const { artifactStatuses, isOnline = true, onRetryProcessing, onRegenerateArtifact } = sections;
  if (meeting.status !== 'failed' || Object.keys(artifactStatuses).length) return null;
  function retry(): void {
    if (onRetryProcessing) onRetryProcessing();
    else for (const type of ['summary', 'key_insights', 'action_items'] as const) onRegenerateArtifact(type);
  }
  return (
    <div className={styles.failure} role="alert">
      <Icon icon={TriangleAlert} size={18} />
      <span dir="auto">{failure ?? processingFailureText(meeting)}</span>
      <RetryButton isOnline={isOnline} onRetry={retry} />
    </div>
  );
}

/**
 * The open note. If a colleague turns a typed note into an AI note while the user is typing, the editor stays, and only
 * the page around it changes.
 */
export function NotePage(props: NotePageProps) {
  const { meeting, actions, sections, askAiOpen, askAiPanel, transcriptOpen, transcriptDrawer } = props;
  const [toolbar, setToolbar] = useState<HTMLElement | null>(null);
  const text = useRef<HTMLDivElement>(null);
  const onWriteOn = () => focusTextIn(text.current);
  const isInTrash = Boolean(meeting.deleted_at);
  const isPlain = !isAiNote(meeting) && !isInTrash;
  const isLive = !isPlain && !isInTrash;
  const side = isLive && transcriptOpen ? transcriptDrawer : !isInTrash && askAiOpen && askAiPanel;
  const ofDocument = {
    noteToolbar: toolbar,
    redoMenu: null,
    pageHeader: <DocumentHead {...props} onWriteOn={onWriteOn} />,
  };
  return (
    <article
      className={styles.page}
      aria-labelledby={isPlain ? undefined : TITLE_ID}
      aria-busy={props.isLeaving || undefined}
      data-testid="notepad-note"
    >
      {isPlain ? (
        <header className={styles.toolbar}>
          <div ref={setToolbar} className={styles.tools} />
          <span className={styles.saving}>
            <NoteSaveStatus meetingId={meeting.id} />
          </span>
          <MeetingHeaderActions meeting={meeting} {...actions} />
        </header>
      ) : (
        <MeetingHead {...props} onWriteOn={onWriteOn} />
      )}
      {isLive && <ShownNoteAudioOverview playNonce={props.audioOverviewPlayNonce} />}
      {isLive && <Failure {...props} />}
      <div className={styles.content}>
        <div ref={text} className={styles.sections}>
          <MeetingSections {...sections} {...(isPlain && ofDocument)} meeting={meeting} />
        </div>
        {side && <NoteSide>{side}</NoteSide>}
      </div>
      {/* This bar appears late, so it is below the note. Above the note, it would move what the user is about to click. */}
      {isLive && props.chatOffer}
    </article>
  );
}
