/*
 * Renders the messages that the Clips panel shows around its captures: a request for screen
 * access, an error or unsaved recording, and a hint while files are dragged. The permission notice
 * works on the shared panel controls, so its progress and failures are reported through them and
 * not kept in the notice itself.
 */
import { Alert, Button } from '@mantine/core';
import { Monitor, TriangleAlert } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { captureFileTypeList } from '../../recorder/captureFileTypes';
import { isPermissionMissing } from '../../recorder/recorderChecks';
import styles from './ClipsPanel.module.css';
import type { ClipsPanelControls } from './useClipsPanelControls';
import type { DropHint } from './useDroppedFiles';

function PermissionNotice({ busy, setBusy, setError, engine }: ClipsPanelControls) {
  const grant = async () => {
    setBusy(true);
    setError('');
    try {
      const { granted } = await platform.screencapture.requestScreenCaptureAccess();
      // The system settings open only if the request was refused. The sources are initialized
      // afterwards in both cases, unless one of the calls throws.
      if (!granted) await platform.screencapture.openScreenCaptureSettings();
      await engine.initializeSources();
    } catch (failure) {
      log.error('[ClipsPanel/permission]', failure);
      setError(translator.__('clips_permission_settings_failed'));
    } finally {
      // Runs after a failure too. Without it, the button would stay disabled and the user couldn't
      // try again.
      setBusy(false);
    }
  };
  return (
    <Alert icon={<Icon icon={Monitor} />} title={translator.__('clips_perm_title')}>
      <p className={styles.notice}>{translator.__('clips_perm_body')}</p>
      <Button size="xs" disabled={busy} onClick={() => void grant()}>
        {translator.__('clips_grant_screen_access')}
      </Button>
    </Alert>
  );
}

interface PanelNoticesProps {
  controls: ClipsPanelControls;
  saveUnsaved: (() => Promise<void>) | null;
}

/** Errors and missing permissions, shown above the captures. */
export function PanelNotices({ controls, saveUnsaved }: PanelNoticesProps) {
  // The error and the unsaved recording share one alert. If both exist, the error supplies the
  // text, but the button for saving the recording still appears.
  const { error, screenPermissionStatus } = controls.engine;
  return (
    <>
      {isPermissionMissing(screenPermissionStatus) && <PermissionNotice {...controls} />}
      {(error || saveUnsaved) && (
        <Alert color="yellow" role="alert" icon={<Icon icon={TriangleAlert} />}>
          <p className={styles.notice}>{error || translator.__('clips_recording_unsaved')}</p>
          {saveUnsaved && (
            <Button size="xs" variant="default" onClick={() => void saveUnsaved()}>
              {translator.__('clips_save_recording')}
            </Button>
          )}
        </Alert>
      )}
    </>
  );
}

/**
 * Being a Record over DropHint, this map fails to compile if a new hint has no text key.
 */
const hintKeys: Record<DropHint, string> = {
  upload: 'recorder_drop_to_upload',
  'not-allowed': 'recorder_upload_failed_auth',
  unsupported: 'recorder_drop_types',
};

/**
 * The element stays mounted without a hint, because screen readers announce changes reliably only
 * in a status region that already exists. The data-shown attribute tells the styles whether there
 * is something to show.
 */
export const DropNotice = ({ hint }: { hint: DropHint | null }) => (
  <div role="status" className={styles.drop} data-shown={hint !== null}>
    {hint && translateFormat(hintKeys[hint], { types: captureFileTypeList })}
  </div>
);
