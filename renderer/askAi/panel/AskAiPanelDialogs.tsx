/*
 * Shows the dialog that the panel has chosen and carries out what the user confirms in it. The
 * kind of `dialog` decides which one is open. Those for renaming and sharing are mounted only
 * while open, so they start afresh each time, while the others stay mounted and are told whether
 * they are open. The parent owns the choice, so closing means calling `onClose`: renaming and
 * correcting do so after success, clearing does so before its request starts.
 */
import { useState } from 'react';
import { useDispatch } from 'react-redux';
import { useLast } from '../../foundation/controls/useLast';
import { markdownToPlainText } from '../../foundation/messageText/markdownToPlainText';
import type { AppDispatch } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { RecorderConfirmDialog } from '../../recorder/dialogs/RecorderConfirmDialog';
import { RenameThreadDialog } from '../history/RenameThreadDialog';
import { CorrectAnswerModal } from '../library/CorrectAnswerModal';
import { hydrateAskAi } from '../loaders/hydrateAskAi';
import { loadAskAiThreadsAsync } from '../loaders/threadLoaders';
import { ShareAnswerToChat } from '../share/ShareAnswerToChat';
import { askAiActions } from '../state/askAiSlice';
import { AskAiVoiceModal } from '../voice/AskAiVoiceModal';
import { submitAskAiCorrectionAsync } from './actions/answerActions';
import { clearAskAiConversationAsync } from './conversationThunks';
import type { PanelDialog } from './panelDialog';
import type { ThreadPreferences } from './useThreadPreferences';

/**
 * Picks one variant of the union by its kind. Example: `Of<'rename'>` is the variant with
 * `thread`, so a dialog can use its fields without checking the kind again.
 */
type Of<Kind extends PanelDialog['kind']> = Extract<PanelDialog, { kind: Kind }>;

interface AskAiPanelDialogsProps {
  dialog: PanelDialog | null;
  preferences: ThreadPreferences;
  onClose: () => void;
}

function RenameDialog({ dialog: { thread }, preferences, onClose }: AskAiPanelDialogsProps & { dialog: Of<'rename'> }) {
  const [error, setError] = useState('');
  // Only about this thread, while the check in `onClose` holds for a save of any thread.
  const isSaving = preferences.savingThreadId === thread.id;
  return (
    <RenameThreadDialog
      title={thread.title ?? ''}
      saving={isSaving}
      error={error}
      onClose={() => {
        // Stays open during a save, so that a failure can still be shown here.
        if (!preferences.savingThreadId) onClose();
      }}
      onSave={async (title) => {
        setError('');
        // After a failure the dialog stays open for another try. `error` is translated text here,
        // unlike `saveError` in the panel, which is a key.
        if (await preferences.save(thread, { title })) onClose();
        else setError(translator.__('ask_ai_thread_save_failed'));
      }}
    />
  );
}

function CorrectDialog({ dialog, onClose }: { dialog: Of<'correct'> | null; onClose: () => void }) {
  const dispatch = useDispatch<AppDispatch>();
  const [isBusy, setBusy] = useState(false);
  // `isOpen` follows `dialog`, but the content comes from the last dialog that was set. The modal
  // can therefore close with its answer still in place, instead of vanishing as soon as `dialog`
  // is null. Nothing is drawn before the first correction.
  const shown = useLast(dialog);
  if (!shown) return null;
  const { answer } = shown;
  return (
    <CorrectAnswerModal
      isOpen={dialog !== null}
      question={answer.question}
      originalAnswer={markdownToPlainText(answer.answer)}
      busy={isBusy}
      onClose={onClose}
      onSubmit={async (correction) => {
        setBusy(true);
        const isSent = await dispatch(submitAskAiCorrectionAsync(answer, correction));
        // Needed after success too: this component stays mounted, so the next correction would
        // otherwise start as busy.
        setBusy(false);
        if (isSent) onClose();
      }}
    />
  );
}

export function AskAiPanelDialogs({ dialog, preferences, onClose }: AskAiPanelDialogsProps) {
  const dispatch = useDispatch<AppDispatch>();
  return (
    <>
      <RecorderConfirmDialog
        isOpen={dialog?.kind === 'clear'}
        title={translator.__('ask_ai_clear_title')}
        body={translator.__('ask_ai_clear_body')}
        confirmLabel={translator.__('ask_ai_clear')}
        danger
        onCancel={onClose}
        onConfirm={() => {
          // Closes at once instead of waiting for the request. `dialog` is still the value from
          // this render, so its conversation ID can be read after closing. That ID was set when
          // the dialog was opened, so it is the conversation the user was asked about.
          onClose();
          if (dialog?.kind === 'clear') void dispatch(clearAskAiConversationAsync(dialog.conversationId));
        }}
      />
      {dialog?.kind === 'rename' && <RenameDialog dialog={dialog} preferences={preferences} onClose={onClose} />}
      <CorrectDialog dialog={dialog?.kind === 'correct' ? dialog : null} onClose={onClose} />
      {dialog?.kind === 'share' && <ShareAnswerToChat answer={dialog.answer} onClose={onClose} />}
      <AskAiVoiceModal
        isOpen={dialog?.kind === 'voice'}
        onClose={onClose}
        onTranscript={(draft) => dispatch(askAiActions.askAiDraftSeeded({ draft }))}
        onEnded={async () => {
          // One after the other: the thread list is requested only when `hydrateAskAi` has
          // finished.
          await dispatch(hydrateAskAi());
          await dispatch(loadAskAiThreadsAsync());
        }}
      />
    </>
  );
}
