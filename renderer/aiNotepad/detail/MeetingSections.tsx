import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { useSelector } from 'react-redux';
import type { RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { ActionItems } from '../actionItems/ActionItems';
import { selectReadText } from '../editor/focusText';
import { NoteEditor } from '../editor/NoteEditor';
import { MeetingRecordingPlayer } from '../media/MeetingRecordingPlayer';
import { MeetingSourceDocument } from '../media/MeetingSourceDocument';
import { mediaKindOf } from '../media/mediaKindOf';
import { isNoteTextLoaded } from '../notesCache/noteInMemory';
import { isLocalNoteId } from '../notesCache/noteKeys';
import { OutlineContainer } from '../outline/OutlineContainer';
import type { NotepadActionItem } from '../records/actionItemRecords';
import type { NotepadOutline } from '../records/artifactRecords';
import type { NotepadMeeting } from '../records/meetingRecords';
import type { ChatSection } from '../records/sharingRecords';
import type { ArtifactOutputType, MeetingArtifacts, RealtimeArtifactStatus } from '../state/contentState';
import type { ArtifactViewProps } from './artifactDisplayState';
import { isAiNote } from './headerMenuItems';
import { KeyInsightsSection } from './KeyInsightsSection';
import styles from './MeetingSections.module.css';
import { ProcessingSteps } from './ProcessingSteps';
import { processingStepsView } from './processingStepsView';
import { SectionBar } from './SectionBar';
import { SectionHead } from './SectionHead';
import { SummarySection } from './SummarySection';
import { outlineTabs, plainTabs } from './sectionTabs';
import { UnloadedPart } from './UnloadedPart';
import { NOTE_ID, useKeepActiveEditor } from './useKeepActiveEditor';
import { useSectionSpy } from './useSectionSpy';

export interface MeetingSectionsProps {
  /** Key of the selected tab, as in the Redux store. */
  activeTab: string;
  onTabChange: (key: string) => void;
  artifacts: MeetingArtifacts | null;
  meeting: NotepadMeeting;
  actionItems: readonly NotepadActionItem[];
  artifactStatuses: Partial<Record<ArtifactOutputType, RealtimeArtifactStatus>>;
  onRegenerateArtifact: (type: ArtifactOutputType) => void;
  showNoteSection: boolean;
  /**
   * True while the user's latest text can't be sent to the server. The text is then shown above the AI's outline, which
   * doesn't contain it yet.
   */
  isNoteWaiting?: boolean;
  /** True when the text of a typed note, or the AI-written parts of a meeting, couldn't be loaded. */
  isUnread?: boolean;
  isFileComing?: boolean;
  /** Element in which the note's editor renders its toolbar. */
  noteToolbar?: HTMLElement | null;
  isOnline?: boolean;
  onCopySection?: Partial<Record<ChatSection, () => void>>;
  pageHeader?: ReactNode;
  redoMenu?: ReactNode;
  onRetryProcessing?: () => void;
}

const WIDE = 780;

/**
 * Width in pixels of the last open note. The next note starts with this width, because measuring first would delay its
 * text.
 */
let lastWidth: number | null = null;

/** Returns a ref for the page, and whether the page is at least `WIDE` pixels wide. */
function useWidth() {
  const element = useRef<HTMLDivElement>(null);
  const [width, setWidth] = useState(lastWidth);
  useLayoutEffect(() => {
    const body = element.current;
    if (!body || typeof ResizeObserver === 'undefined') return undefined;
    const measure = () => {
      lastWidth = body.clientWidth || null;
      setWidth(lastWidth);
    };
    if (lastWidth === null) measure();
    const observer = new ResizeObserver(measure);
    observer.observe(body);
    return () => observer.disconnect();
  }, []);
  return { element, isWide: width === null || width >= WIDE };
}

/**
 * Returns null until the outline has text. If the user then deletes all text, the outline stays until another note is
 * opened, so that the user can undo.
 */
function useOpenOutline(outline: NotepadOutline | null | undefined): NotepadOutline | null {
  // True when the user has only looked elsewhere, for example into a chat.
  const wasOpen = useSelector(({ aiNotepad }: RootState) => aiNotepad.placeInOutline !== null);
  const [isOpen, setOpen] = useState(wasOpen);
  const open = outline && (isOpen || outline.blocks.length > 0) ? outline : null;
  if (isOpen !== (open !== null)) setOpen(open !== null);
  return open;
}

/** Returns where the note's recording or document is displayed. */
function mediaPlaceOf({ recording, source }: NotepadMeeting, isWide: boolean, isOutline: boolean) {
  const kind = mediaKindOf(recording);
  const isAudio = kind === 'audio';
  if (kind === null || (isAudio ? source === 'system_audio' : !isWide)) return undefined;
  if (isWide && !isOutline) return 'beside';
  return isAudio ? 'bar' : 'above';
}

interface AiSectionsProps extends MeetingSectionsProps {
  isProcessing: boolean;
  /** False for a part that the AI is still writing. */
  isShown: (part: string) => boolean;
  /** True when the outline is displayed instead of the summary and the insights. */
  isOutline: boolean;
  /** True when the summary and the insights can't be edited. */
  isReadOnly: boolean;
}

function AiSections(props: AiSectionsProps) {
  const { meeting, artifacts, actionItems, onCopySection = {}, isOnline = true } = props;
  const { isProcessing, isShown, isOutline, isReadOnly } = props;
  const viewProps = (type: ArtifactOutputType, part: ChatSection): ArtifactViewProps => ({
    artifacts: isShown(part) ? artifacts : null,
    meetingStatus: meeting.status,
    artifactStatus: props.artifactStatuses[type],
    onRegenerateArtifact: () => props.onRegenerateArtifact(type),
    isOnline,
    partReady: isProcessing && isShown(part),
  });
  const copyOf = (part: ChatSection) => (isShown(part) ? onCopySection[part] : undefined);
  const templateName = meeting.note_template?.name ?? artifacts?.meetingType;
  return (
    <>
      {!isOutline && (
        <>
          <SummarySection
            meetingId={meeting.id}
            artifacts={artifacts}
            isReadOnly={isReadOnly}
            onCopy={copyOf('summary')}
            viewProps={viewProps('summary', 'summary')}
          />
          <KeyInsightsSection
            meetingId={meeting.id}
            artifacts={artifacts}
            isReadOnly={isReadOnly}
            templateName={isShown('insights') ? templateName : null}
            onCopy={copyOf('insights')}
            viewProps={viewProps('key_insights', 'insights')}
          />
        </>
      )}
      <section id="ai-section-action_items" aria-labelledby="ai-section-heading-action_items">
        <SectionHead
          sectionKey="action_items"
          label={translator.__('ai_notepad_tab_action_items')}
          part="action_items"
          onCopy={copyOf('action_items')}
          mark={
            actionItems.length > 0 &&
            isShown('action_items') && <span className={styles.count}>{actionItems.length}</span>
          }
        />
        <ActionItems partReady={isProcessing && isShown('action_items')} />
      </section>
    </>
  );
}

/** Body of an open note: all sections below each other, with a tab for each. */
export function MeetingSections(props: MeetingSectionsProps) {
  const { meeting, artifacts, isUnread = false, isNoteWaiting = false, isOnline = true, pageHeader } = props;
  const { id } = meeting;
  const isAi = isAiNote(meeting);
  const isProcessing = isAi && meeting.status === 'processing';
  const partsReady = isProcessing ? (artifacts?.partsReady ?? []) : null;
  const isShown = (part: string) => !partsReady || partsReady.includes(part);
  const hasAiSections =
    isAi && !isUnread && !isLocalNoteId(id) && ['summary', 'action_items', 'insights', 'outline'].some(isShown);
  const outline = useOpenOutline(isAi && isShown('outline') ? artifacts?.outline : null);
  const held = useKeepActiveEditor(outline !== null && !isNoteWaiting);
  const isOutline = outline !== null && !held.isHeld;
  const hasNote = props.showNoteSection && (!isOutline || isNoteWaiting) && (!isUnread || isNoteTextLoaded(meeting));
  const redoMenu = hasAiSections && !isProcessing ? props.redoMenu : null;

  const { element: body, isWide } = useWidth();
  const mediaPlace = mediaPlaceOf(meeting, isWide, isOutline);
  const tabs = isOutline ? outlineTabs(outline) : plainTabs({ hasNote, hasAiSections });
  const { activeTab, onTabChange } = props;
  const { activeKey, goTo } = useSectionSpy({ body, tabs, activeTab, onTabChange });

  return (
    <>
      {!isUnread && (tabs.length > 1 || redoMenu) && (
        <SectionBar
          tabs={tabs}
          activeKey={activeKey}
          isOutline={isOutline}
          actionItemCount={props.actionItems.length}
          onChoose={goTo}
          redoMenu={redoMenu}
        />
      )}
      <div ref={body} className={styles.body}>
        <div className={styles.page} data-media={mediaPlace} data-document={pageHeader ? true : undefined}>
          {mediaPlace && (
            <aside className={styles.media} aria-label={translator.__('ai_notepad_meeting_media')}>
              {mediaKindOf(meeting.recording) === 'audio' ? (
                <MeetingRecordingPlayer slim={mediaPlace !== 'beside'} />
              ) : (
                <MeetingSourceDocument />
              )}
            </aside>
          )}
          <div className={styles.main}>
            {pageHeader}
            {hasNote && (
              <section
                id={NOTE_ID}
                tabIndex={-1}
                className={styles.note}
                aria-label={translator.__('ai_notepad_note_label')}
                onPointerDown={held.onPointerDown}
                onKeyDown={selectReadText}
              >
                <NoteEditor meetingId={id} externalToolbar={props.noteToolbar} />
              </section>
            )}
            {isUnread && (
              <UnloadedPart
                meetingId={id}
                offlineText={translator.__(hasNote ? 'ai_notepad_summary_offline' : 'ai_notepad_note_offline')}
              />
            )}
            {isProcessing && (
              <section id="ai-section-processing">
                <ProcessingSteps
                  view={processingStepsView(
                    meeting.processing_stage,
                    !props.isFileComing && (meeting.stuck || artifacts?.stuck),
                    partsReady ?? [],
                  )}
                  onRetry={props.onRetryProcessing}
                  isOnline={isOnline}
                />
              </section>
            )}
            {isOutline && (
              <section
                id="ai-section-outline"
                tabIndex={-1}
                className={styles.outline}
                aria-label={translator.__('ai_notepad_outline_aria')}
                onKeyDown={selectReadText}
              >
                <OutlineContainer meetingId={id} writing={isProcessing} />
              </section>
            )}
            {hasAiSections && (
              <AiSections
                {...props}
                isProcessing={isProcessing}
                isShown={isShown}
                isOutline={isOutline}
                // While the outline is held back, it would replace a section's editor that gets the keyboard focus.
                isReadOnly={isProcessing || held.isHeld}
              />
            )}
          </div>
        </div>
      </div>
    </>
  );
}
