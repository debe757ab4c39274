/*
 * Shows one recording of the cloud library as a card, combined with its file on this device if
 * there is one. The recording's state decides whether the card opens, and which buttons and menu
 * entries it offers; the local file adds a badge and entries of its own. Deleting and restoring
 * pass through a wrapper that marks the card as busy until the request is done.
 */
import { Laptop, Link, PencilLine, RotateCcw, Scissors } from 'lucide-react';
import { memo, useState } from 'react';
import { ActionsDropdown, ActionsDropdownItem } from '../../../foundation/controls/ActionsDropdown';
import controls from '../../../foundation/controls/controls.module.css';
import { DropdownDivider } from '../../../foundation/controls/DropdownDivider';
import { Icon } from '../../../foundation/controls/Icon';
import { isDesktopBuild } from '../../../foundation/identity/buildKind';
import { translateFormat } from '../../../foundation/text/translateFormat';
import { translator } from '../../../foundation/text/translator';
import type { RecorderActions } from '../../../recorder/library/RecorderActions';
import { RecorderActionsMenu } from '../../../recorder/library/RecorderActionsMenu';
import { RecorderVisibilityBadge } from '../../../recorder/library/RecorderVisibilityBadge';
import type { RecordingEngagement } from '../../../recorder/recorderSlice';
import type { Recording } from '../../../recorder/service/recorderRecords';
import type { LocalCapture } from '../localCaptures';
import { CaptureCard, CardButton, EditableBadge } from './CaptureCard';
import { CloudCardLine } from './CloudCardLine';
import type { CloudActions } from './GridActions';
import { LocalCaptureMenu } from './LocalCaptureMenu';

interface CloudCardProps {
  recording: Recording;
  engagement?: RecordingEngagement;
  /** The recording's file on this device, if there is one. */
  twin?: LocalCapture;
  showsOwner: boolean;
  sendToChatAllowed: boolean;
  handoffs: readonly string[];
  actions: CloudActions;
}

/**
 * The two flags treat a missing value differently: has_annotations must be exactly true, whereas
 * can_edit blocks only if it is exactly false.
 */
const canAnnotate = ({ kind, has_annotations, can_edit, deleted }: Recording) =>
  isDesktopBuild && kind === 'screenshot' && has_annotations === true && can_edit !== false && !deleted;

function DeviceBadge() {
  const label = translator.__('recorder_on_this_device');
  return (
    <span role="img" aria-label={label} title={label}>
      <Icon icon={Laptop} size={13} />
    </span>
  );
}

/**
 * Returns null without entries, so that the menu doesn't start with a divider. A local file takes
 * precedence: its menu replaces the entry that opens the image from the library.
 */
function FileEntries({ recording, twin, actions }: Pick<CloudCardProps, 'recording' | 'twin' | 'actions'>) {
  if (!twin && !canAnnotate(recording)) return null;
  return (
    <>
      {twin ? (
        <LocalCaptureMenu capture={twin} actions={actions} />
      ) : (
        <ActionsDropdownItem
          icon={<Icon icon={PencilLine} />}
          label={translator.__('clips_action_annotate')}
          onClick={() => actions.openCloudImage(recording)}
        />
      )}
      <DropdownDivider />
    </>
  );
}

/**
 * Because of memo, a card renders again only if one of its props changes or its own state does.
 * The parent should therefore pass the same actions and handoffs objects between renders, or the
 * whole grid renders each time.
 */
export const CloudCard = memo((props: CloudCardProps) => {
  const { recording, engagement, twin, showsOwner, sendToChatAllowed, handoffs, actions } = props;
  const { id, deleted, kind, status, thumbnail_url, visibility } = recording;
  const title = recording.title ?? '';
  // Recordings that are still processing, have failed or are in the recycle bin can't be opened.
  // They get neither an open button nor a play sign.
  const isViewable = status === 'ready' && !deleted;
  const view = () => actions.recorder.onView(id);
  // Belongs to this card alone, so other cards stay usable during the request. It also disables
  // the restore button and swaps its icon for a spinner.
  const [isLeaving, setLeaving] = useState(false);
  // The card turns pale until the server has responded. Otherwise, users would click again on a slow network, and delete
  // or restore the next recording, whose card has moved here.
  const untilDone = async (request: Promise<unknown>) => {
    setLeaving(true);
    await request;
    setLeaving(false);
  };
  // A copy of the shared actions in which only deleting and restoring are wrapped. The restore
  // button and the menu must both use this copy, because calling actions.recorder directly would
  // skip the busy state. Viewing and copying a link have nothing to wait for here and use the
  // originals.
  const recorder: RecorderActions = {
    ...actions.recorder,
    onDelete: (deletedRecording) => untilDone(actions.recorder.onDelete(deletedRecording)),
    onRestore: (recordingId) => untilDone(actions.recorder.onRestore(recordingId)),
  };
  // Any kind but "screenshot" gets the film icon, while the play sign needs exactly "video". An
  // empty thumbnail address also falls back to the local thumbnail. Trimming works on the file on
  // this device, so its button needs a local video, and it is hidden while the recording is in the
  // recycle bin.
  return (
    <CaptureCard
      name={title}
      kind={kind === 'screenshot' ? 'image' : 'video'}
      image={thumbnail_url || twin?.thumbnailDataUrl}
      isPlayable={isViewable && kind === 'video'}
      isLeaving={isLeaving}
      badges={
        <>
          <RecorderVisibilityBadge visibility={visibility} />
          {twin?.editable && <EditableBadge />}
          {twin && <DeviceBadge />}
        </>
      }
      onOpen={isViewable ? view : undefined}
      openLabel={translateFormat('label_value', { label: translator.__('recorder_view'), value: title })}
      actions={
        <>
          {deleted ? (
            <CardButton
              icon={isLeaving ? undefined : RotateCcw}
              label="recorder_restore"
              disabled={isLeaving}
              onClick={() => void recorder.onRestore(id)}
            />
          ) : (
            <CardButton icon={Link} label="recorder_copy_link" onClick={() => actions.recorder.onCopyLink(recording)} />
          )}
          {twin?.kind === 'video' && !deleted && (
            <CardButton
              icon={Scissors}
              label="clips_action_trim_title"
              onClick={() => actions.openLocalVideo(twin, 'trim')}
            />
          )}
          <ActionsDropdown label={translator.__('clips_more')} tooltip toggleClassName={controls.small}>
            <FileEntries recording={recording} twin={twin} actions={actions} />
            <RecorderActionsMenu
              rec={recording}
              handoffs={handoffs}
              sendToChatAllowed={sendToChatAllowed}
              actions={recorder}
            />
          </ActionsDropdown>
        </>
      }
    >
      <CloudCardLine recording={recording} engagement={engagement} showsOwner={showsOwner} onComments={view} />
    </CaptureCard>
  );
});
