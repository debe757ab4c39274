/*
 * Connects the readiness view to the store and the platform. The state of the model and the reason
 * that blocks recording come from the store, while `useCaptureReadiness` supplies the rest and a
 * way to read it again. Both are turned into checks, and the actions of the view go back through
 * `act`.
 */
import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { isDesktopBuild } from '../../../foundation/identity/appIdentity';
import { platform } from '../../../foundation/platform/platform';
import type { AppDispatch } from '../../../foundation/store/store';
import { selectRecordMeetingRefusal } from '../../capture/recordMeetingRefusal';
import { selectZozuriModel } from '../../selectors/captureSelectors';
import { downloadTranscriptionModelAsync, followTranscriptionModel } from '../session/modelThunks';
import { ReadyToTakeNotesView } from './ReadyToTakeNotesView';
import { type ReadinessActionKind, readinessChecks } from './readinessChecks';
import { allReadinessRowsReady } from './readinessTexts';
import { useCaptureReadiness } from './useCaptureReadiness';

/** Shows whether this computer can take notes of a meeting, and what is missing. */
export function ReadyToTakeNotes({ compact = false }: { compact?: boolean }) {
  const dispatch: AppDispatch = useDispatch();
  const model = useSelector(selectZozuriModel);
  const blockedReason = useSelector(selectRecordMeetingRefusal);
  const { readiness, read } = useCaptureReadiness(isDesktopBuild);

  // The notepad can be visible before the meeting assistant starts, which calls this too.
  useEffect(() => void dispatch(followTranscriptionModel()), [dispatch]);

  // Access to the microphone is read again whether the request succeeds or fails, so the checks
  // reflect the outcome. Apart from the screen settings, the remaining kinds open the microphone
  // settings.
  function act(kind: ReadinessActionKind): void {
    if (kind === 'download' || kind === 'retry') void dispatch(downloadTranscriptionModelAsync());
    else if (kind === 'allow-microphone') void platform.zozuri.requestMicrophoneAccess().then(read, read);
    else platform.zozuri.openCaptureSettings(kind === 'screen-settings' ? 'screen' : 'microphone');
  }

  // Must stay below the hooks, which React requires to run in the same order on every render.
  if (!isDesktopBuild) return null;
  const checks = readinessChecks(model, readiness);
  return (
    <ReadyToTakeNotesView
      checks={checks}
      ready={allReadinessRowsReady(checks)}
      compact={compact}
      blockedReason={blockedReason}
      onAction={act}
      onCheckAgain={() => void read()}
    />
  );
}
