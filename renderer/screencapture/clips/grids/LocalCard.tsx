/*
 * Draws the card of a capture on this device, with its thumbnail, buttons, menu and upload status.
 * The upload state is worked out once, then used for the button on the card, the matching entry in
 * the menu and the status line. These three appear only when recorderEnabled is set, while
 * opening, trimming and the file items don't depend on it.
 */
import { CloudUpload, Scissors, X } from 'lucide-react';
import { memo } from 'react';
import { ActionsDropdown, ActionsDropdownItem } from '../../../foundation/controls/ActionsDropdown';
import controls from '../../../foundation/controls/controls.module.css';
import { DropdownDivider } from '../../../foundation/controls/DropdownDivider';
import { Icon } from '../../../foundation/controls/Icon';
import { translator } from '../../../foundation/text/translator';
import { fileNameOf } from '../../../recorder/captureFileTypes';
import { RecorderUploadStatus } from '../../../recorder/library/RecorderUploadStatus';
import type { UploadEntry } from '../../../recorder/recorderSlice';
import type { UploadCapture } from '../../../recorder/upload/uploadCaptureAsync';
import { type LocalCapture, localUploadState } from '../localCaptures';
import { CaptureCard, CardButton, EditableBadge } from './CaptureCard';
import type { GridActions } from './GridActions';
import { LocalCaptureMenu } from './LocalCaptureMenu';
import { CancelUploadButton, RetryUploadButton } from './UploadButtons';

/**
 * Picks out the fields that an upload needs, so the title, cloud data and other fields of the
 * capture aren't passed along. The thumbnail key is left out entirely when there is no thumbnail,
 * rather than being set to undefined.
 */
const toUpload = ({ id, savedPath, savedAt, kind, sizeBytes, thumbnailDataUrl }: LocalCapture): UploadCapture => ({
  id,
  savedPath,
  savedAt,
  kind,
  sizeBytes,
  ...(thumbnailDataUrl && { thumbnailDataUrl }),
});

interface LocalCardProps {
  capture: LocalCapture;
  upload?: UploadEntry;
  recorderEnabled: boolean;
  uploadAllowed: boolean;
  actions: GridActions;
}

/**
 * Because of memo, a change to one capture's upload entry redraws only that card, as long as the
 * other props keep their identity.
 */
export const LocalCard = memo(({ capture, upload, recorderEnabled, uploadAllowed, actions }: LocalCardProps) => {
  const { id, kind, savedPath, thumbnailDataUrl, editable } = capture;
  const name = fileNameOf(savedPath);
  const isVideo = kind === 'video';
  const state = localUploadState(capture, upload ? { [id]: upload } : {});
  const send = () => actions.upload(toUpload(capture));
  const cancel = () => actions.cancelUpload(id);
  const isActive = state.kind === 'active';
  // False while an upload is active and after it has succeeded, so the same capture can't be sent
  // twice from here. A cancelled upload without a cloud link counts as 'none' and can be sent
  // again.
  const canSend = uploadAllowed && (state.kind === 'none' || state.kind === 'failed');

  // Retry stays visible but disabled when uploads aren't allowed, so the reason for the failure
  // can still be shown as its tip. The plain upload button is left out instead.
  const uploadButton = isActive ? (
    <CancelUploadButton onClick={cancel} />
  ) : state.kind === 'failed' ? (
    <RetryUploadButton entry={state.entry} disabled={!uploadAllowed} onClick={send} />
  ) : (
    canSend && <CardButton icon={CloudUpload} label="recorder_upload" onClick={send} />
  );
  // Unlike the button, a failed upload has no entry here when uploads aren't allowed. The value is
  // then false, which also drops the divider above it.
  const menuEntry = isActive ? (
    <ActionsDropdownItem icon={<Icon icon={X} />} label={translator.__('recorder_upload_cancel')} onClick={cancel} />
  ) : (
    canSend && (
      <ActionsDropdownItem
        icon={<Icon icon={CloudUpload} />}
        label={translator.__(state.kind === 'failed' ? 'recorder_upload_retry' : 'recorder_upload')}
        onClick={send}
      />
    )
  );

  return (
    <CaptureCard
      name={name}
      kind={kind}
      image={thumbnailDataUrl}
      isPlayable={isVideo}
      badges={editable && <EditableBadge />}
      onOpen={() => (isVideo ? actions.openLocalVideo(capture) : actions.openLocalImage(capture))}
      openTip={translator.__(isVideo ? 'clips_card_click_annotate' : 'clips_card_click_edit')}
      actions={
        <>
          {recorderEnabled && uploadButton}
          {isVideo && (
            <CardButton
              icon={Scissors}
              label="clips_action_trim_title"
              onClick={() => actions.openLocalVideo(capture, 'trim')}
            />
          )}
          <ActionsDropdown label={translator.__('clips_more')} tooltip toggleClassName={controls.small}>
            <LocalCaptureMenu capture={capture} actions={actions} />
            {recorderEnabled && menuEntry && (
              <>
                <DropdownDivider />
                {menuEntry}
              </>
            )}
          </ActionsDropdown>
        </>
      }
    >
      {recorderEnabled && <RecorderUploadStatus status={state} />}
    </CaptureCard>
  );
});
