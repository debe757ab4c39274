/*
 * Offers two ways to have the AI write the note again: reshaping it with a template, or
 * regenerating everything. `choose` handles the menu and checks for edits made by hand, which lead
 * to a warning in the template dialog or to a separate question before regenerating. `reshape`
 * runs once a template is confirmed. The hook returns the menu and the dialogs separately, so the
 * caller can place them in different parts of the page.
 */
import { type ReactNode, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { showToast } from '../../foundation/utils/showToast';
import { loadNoteTemplates } from '../artifacts/loadNoteTemplates';
import { regenerateAll, reshapeMeetingAsync } from '../artifacts/regenerate';
import type { NotepadMeeting } from '../records/meetingRecords';
import { editedSections } from '../saving/sectionVersions';
import { selectNoteTemplates } from '../selectors/captureSelectors';
import { selectMeetingArtifacts } from '../selectors/contentSelectors';
import { selectCanEditMeeting } from '../selectors/permissionSelectors';
import type { ReshapeTemplate } from '../service/operations/captures';
import { isAiNote, isCompleted } from './headerMenuItems';
import { OverwriteEditsDialog } from './OverwriteEditsDialog';
import { offlineHint } from './offlineHint';
import { type RedoChoice, RedoNotesMenu } from './RedoNotesMenu';
import { ReshapeDialog } from './ReshapeDialog';
import { allowEditorReplacement } from './useKeepActiveEditor';

/** Lets the AI rewrite the note, and asks first if that would replace the user's changes. */
export function useRedoNotes(meeting: NotepadMeeting, isOnline: boolean): { menu: ReactNode; dialogs: ReactNode } {
  const dispatch: AppDispatch = useDispatch();
  const { id } = meeting;
  const { status, items } = useSelector(selectNoteTemplates);
  const hasOutline = useSelector((state: RootState) =>
    Boolean(selectMeetingArtifacts(state, id)?.outline?.blocks.length),
  );
  const canEdit = useSelector((state: RootState) => selectCanEditMeeting(state, id));
  // One state serves both dialogs, so they can't be open at the same time.
  const [question, setQuestion] = useState<'template' | 'overwrite' | null>(null);
  // True while the reshape request runs. `isAsking` below covers only the earlier check for edits.
  const [isBusy, setBusy] = useState(false);
  const [warning, setWarning] = useState<string | null>(null);
  const [isAsking, setAsking] = useState(false);

  /** True when the AI would replace the user's changes. In a note with an outline, the AI keeps them. */
  const isChangedByHand = async () =>
    !hasOutline && (await dispatch(editedSections(id, ['summary', 'insights']))).length > 0;

  async function choose(choice: RedoChoice): Promise<void> {
    // Ignores a second choice until the check for edits is done, so that one click can't start two
    // runs.
    if (isAsking) return;
    // Must come before the first `await`. Typing that starts during the check then still counts as
    // going on in the editor, which keeps it in place.
    allowEditorReplacement();
    setAsking(true);
    if (choice === 'template') {
      setWarning(null);
      setQuestion('template');
      void dispatch(loadNoteTemplates());
    }
    // The template dialog is already open at this point and gets its warning once the result
    // arrives. Regenerating has no dialog yet, so it waits for the result and starts at once only
    // if nothing was changed.
    const isChanged = await isChangedByHand();
    setAsking(false);
    if (choice === 'template') setWarning(isChanged ? translator.__('ai_notepad_overwrite_notes') : null);
    else if (isChanged) setQuestion('overwrite');
    else void dispatch(regenerateAll(String(id)));
  }

  async function reshape(template: ReshapeTemplate): Promise<void> {
    // Together with the blocked `onCancel`, this keeps the dialog open with a single request until
    // the result is there.
    if (isBusy) return;
    setBusy(true);
    const result = await dispatch(reshapeMeetingAsync(String(id), template));
    setBusy(false);
    if (result.ok) {
      const name = result.templateName;
      showToast(
        name
          ? translateFormat('ai_notepad_reshape_started', { name })
          : translator.__('ai_notepad_reshape_started_auto'),
        'success',
      );
    } else {
      // Uses `||`, so an empty message also gets the general text.
      const reason = result.message || translator.__('ai_notepad_something_went_wrong');
      showToast(translateFormat('ai_notepad_reshape_failed', { reason }), 'error');
    }
    // If the template no longer exists, the dialog stays open so that the user can pick another
    // one. Success and other failures close it.
    if (result.ok || result.code !== 'template_not_found') setQuestion(null);
  }

  // "idle" must allow the template choice, because `choose` is what starts loading the templates.
  // Only a finished, empty list or another status rules it out.
  const menu = isAiNote(meeting) && canEdit && (
    <RedoNotesMenu
      busy={isAsking}
      disabled={!isCompleted(meeting) || !isOnline}
      disabledReason={offlineHint(isOnline)}
      canUseTemplate={status === 'idle' || status === 'loading' || (status === 'ready' && items.length > 0)}
      onChoose={(choice) => void choose(choice)}
    />
  );
  const dialogs = (
    <>
      <ReshapeDialog
        isOpen={question === 'template'}
        templates={items}
        status={status}
        currentTemplateId={meeting.note_template?.id ?? null}
        busy={isBusy}
        warning={warning}
        onConfirm={(template) => void reshape(template)}
        onCancel={() => !isBusy && setQuestion(null)}
      />
      <OverwriteEditsDialog
        isOpen={question === 'overwrite'}
        message={translator.__('ai_notepad_overwrite_notes')}
        confirmLabel={translator.__('ai_notepad_overwrite_start_over')}
        onCancel={() => setQuestion(null)}
        onConfirm={() => {
          // Closes the question first, because the regeneration isn't awaited here.
          setQuestion(null);
          void dispatch(regenerateAll(String(id)));
        }}
      />
    </>
  );
  // Turns the `false` of a failed condition into null.
  return { menu: menu || null, dialogs };
}
