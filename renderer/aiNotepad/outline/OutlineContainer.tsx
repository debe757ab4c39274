/*
 * Connects a meeting's outline in the Redux store with the document view and the version history
 * dialog. Selectors supply the blocks, the edit state and the permissions, and callbacks turn the
 * user's actions into dispatches. Edits schedule a save, which is flushed when the user leaves the
 * meeting's outline. Rewrites by the AI go through a hook that gathers their state per block and
 * holds the instructions that the user hasn't sent yet.
 */
import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { useUnfinishedEntry } from '../../composer/unsent/useUnfinishedEntry';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { selectIsOnline } from '../../navigation/selectIsOnline';
import type { Id } from '../../server/endpoints/pathParts';
import {
  outlineEditorLeft,
  sectionRevisionDismissed,
  sectionVersionsClosed,
  transcriptDrawerToggled,
  transcriptFocusRequested,
} from '../aiNotepadSlice';
import { type RewriteChoice, rewriteActionByChoice } from '../detail/SectionRewriteMenu';
import { rememberPlace } from '../editor/placeInNote';
import {
  selectCanEditMeeting,
  selectContentRevisionEnabled,
  selectMeetingArtifacts,
  selectSectionEdit,
  selectSectionRevisions,
} from '../notepadSelectors';
import type { OutlineBlock } from '../records/artifactRecords';
import { retryRevision, reviseSection } from '../revisions/reviseSection';
import { flushOutlineSave, scheduleOutlineSave } from '../saving/saveOutline';
import { loadSectionVersions, restoreSectionVersionAsync } from '../saving/sectionVersions';
import { OutlineDocument, type OutlineRewriting } from './OutlineDocument';
import { firstBlockAnchor } from './outlineTools';
import { rewriteInstructions } from './rewriteInstructions';
import { SectionHistoryDialog } from './SectionHistoryDialog';

interface OutlineContainerProps {
  meetingId: Id;
  /** True while the AI is still writing. */
  writing?: boolean;
}

/**
 * Splits the outline's block revisions by status: pending ones become `rewritingIds`, and the
 * others become notices. If block a is pending and block b has failed, `rewritingIds` is ['a'] and
 * there is one notice, for b. Revisions without a `blockId` are filtered out first, which is why
 * the casts to string hold.
 */
function useOutlineRewriting(meetingId: Id, canEdit: boolean, isOnline: boolean): OutlineRewriting {
  const dispatch = useDispatch<AppDispatch>();
  const canRevise = useSelector(selectContentRevisionEnabled);
  const revisions = useSelector((state: RootState) => selectSectionRevisions(state, meetingId));
  // The key contains the meeting ID, to keep instructions begun in one meeting apart from those in
  // another.
  const [custom, setCustom] = useUnfinishedEntry(rewriteInstructions, `${meetingId}:outline`);
  const ofBlocks = Object.values(revisions).filter(({ section, blockId }) => section === 'outline' && blockId);
  // Ready-made choices pass no instructions, which are then sent as null.
  const revise = (blockId: string, ...rest: [action: Parameters<typeof reviseSection>[2], instructions?: string]) =>
    void dispatch(reviseSection(meetingId, 'outline', rest[0], rest[1] ?? null, { blockId }));
  return {
    canRewrite: canEdit && canRevise,
    rewritingIds: ofBlocks.filter(({ status }) => status === 'pending').map(({ blockId }) => blockId as string),
    notices: ofBlocks.flatMap(({ blockId, status, error }) =>
      status === 'pending' ? [] : [{ id: blockId as string, kind: status, message: error }],
    ),
    custom,
    isOnline,
    // Choosing `instructions` sends nothing yet. It opens an empty entry for this block and
    // replaces one begun for another block. The other choices start a rewrite at once.
    onChoose: (id: string, choice: RewriteChoice) => {
      if (choice === 'instructions') setCustom({ id, value: '' });
      else revise(id, rewriteActionByChoice[choice]);
    },
    // Without an open entry, there is no block to which the text could belong, so the change is
    // dropped.
    onCustomChange: (value) => custom && setCustom({ ...custom, value }),
    // Text that consists only of spaces is ignored, and the entry stays open. Otherwise the entry
    // is cleared first, which closes the panel. `custom` can still be read after that, because
    // `setCustom` doesn't change the value that this render has captured.
    onCustomApply: () => {
      const text = custom?.value.trim();
      if (!custom || !text) return;
      setCustom(null);
      revise(custom.id, 'custom', text);
    },
    onCustomCancel: () => setCustom(null),
    onRetry: (id) => void dispatch(retryRevision(meetingId, 'outline', id)),
    onDismiss: (blockId) => void dispatch(sectionRevisionDismissed({ meetingId, section: 'outline', blockId })),
  };
}

export function OutlineContainer({ meetingId, writing = false }: OutlineContainerProps) {
  const dispatch = useDispatch<AppDispatch>();
  const outline = useSelector((state: RootState) => selectMeetingArtifacts(state, meetingId)?.outline ?? null);
  const edit = useSelector(({ aiNotepad }: RootState) => aiNotepad.outlineEditByMeeting[String(meetingId)] ?? null);
  const history = useSelector((state: RootState) => selectSectionEdit(state, meetingId, 'outline'));
  const mayEdit = useSelector((state: RootState) => selectCanEditMeeting(state, meetingId));
  const place = useSelector(({ aiNotepad }: RootState) => aiNotepad.placeInOutline);
  const isOnline = useSelector(selectIsOnline);
  // While the AI is writing, nobody can edit, but that doesn't count as offline: `isOffline` below
  // is true only if the missing connection is the sole obstacle.
  const canEdit = mayEdit && isOnline && !writing;
  const rewrite = useOutlineRewriting(meetingId, canEdit, isOnline);

  useEffect(
    () => () => {
      // React also runs this cleanup when `meetingId` changes, and then with the old ID, so the
      // flush goes to the meeting that the user is leaving.
      void dispatch(flushOutlineSave(meetingId));
    },
    [dispatch, meetingId],
  );

  // Does nothing for a block without an anchor. `start_ms` can be null, and then only `seq` gives
  // the place in the transcript.
  const openAnchor = (block: OutlineBlock) => {
    const anchor = firstBlockAnchor(block);
    if (!anchor) return;
    dispatch(transcriptFocusRequested({ meetingId, text: '', seq: anchor.seq, startMs: anchor.start_ms }));
    dispatch(transcriptDrawerToggled(true));
  };
  // This has to stay below the hooks, because React needs the same hooks in the same order on each
  // render.
  if (!outline) return null;
  return (
    <>
      <OutlineDocument
        meetingId={meetingId}
        outline={outline}
        edit={edit}
        canEdit={canEdit}
        isOffline={mayEdit && !isOnline && !writing}
        rewrite={rewrite}
        place={place}
        onLeft={(editor) => dispatch(rememberPlace(meetingId, editor, outlineEditorLeft))}
        onChange={(blocks) => dispatch(scheduleOutlineSave(meetingId, blocks))}
        onOpenAnchor={openAnchor}
        onOpenHistory={canEdit ? () => dispatch(loadSectionVersions(meetingId, 'outline')) : undefined}
      />
      <SectionHistoryDialog
        isOpen={history?.versionsOpen === true}
        sectionLabel={translator.__('ai_notepad_outline_versions_label')}
        versions={history ? history.versions : []}
        isLoading={history?.versionsLoading === true}
        isRestoring={history?.status === 'saving'}
        onRestore={(versionId, { proposal }) => {
          // A version can carry a proposal for a single block. That block's ID goes along with the
          // restore, as a string like the other block IDs here.
          const dismissBlockId = proposal?.block_id ? String(proposal.block_id) : null;
          void dispatch(restoreSectionVersionAsync(meetingId, 'outline', versionId, { dismissBlockId }));
        }}
        onReload={() => dispatch(loadSectionVersions(meetingId, 'outline'))}
        onClose={() => dispatch(sectionVersionsClosed({ meetingId, section: 'outline' }))}
      />
    </>
  );
}
