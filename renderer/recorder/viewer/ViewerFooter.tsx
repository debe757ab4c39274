/*
 * Renders the row of buttons under the shown recording. Which of them appear depends on the
 * recording's status and permissions, on a value from the store, and on whether the editor openers
 * return something for this recording. Copying, sharing, sending and downloading go straight to
 * the shared recorder actions, while annotating and trimming first call onClose. The menu at the
 * end receives the same recording, actions and store values.
 */
import { Button } from '@mantine/core';
import { Download, Link, type LucideIcon, MessageSquareShare, Pencil, Scissors, UserPlus } from 'lucide-react';
import { useSelector } from 'react-redux';
import { ActionsDropdown } from '../../foundation/controls/ActionsDropdown';
import { Icon } from '../../foundation/controls/Icon';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { translator } from '../../foundation/text/translator';
import type { EditorOpener } from '../dialogs/RecorderDialogs';
import type { RecorderActions } from '../library/RecorderActions';
import { RecorderActionsMenu } from '../library/RecorderActionsMenu';
import { selectRecorderCanSendToChat, selectRecorderHandoffs } from '../recorderSelectors';
import type { Recording } from '../service/recorderRecords';
import styles from './viewer.module.css';

interface ViewerFooterProps {
  recording: Recording;
  actions: RecorderActions;
  annotateFor?: EditorOpener;
  trimFor?: EditorOpener;
  onClose: () => void;
}

/** Buttons for the shown recording, such as Share and Download. */
export function ViewerFooter({ recording, actions, annotateFor, trimFor, onClose }: ViewerFooterProps) {
  const handoffs = useSelector(selectRecorderHandoffs);
  const sendToChatAllowed = useSelector(selectRecorderCanSendToChat);
  // Gates only sending to chat and downloading. Copying the link and sharing are offered in any
  // status.
  const isReady = recording.status === 'ready';
  // The openers run on each render. Their result is the click handler, and if an opener is missing
  // or returns nothing, its button is left out.
  const annotate = annotateFor?.(recording);
  const trim = trimFor?.(recording);
  // The viewer is told to close before the editor opens, so the order of these two calls matters.
  const closeAnd = (open: () => void) => () => {
    onClose();
    open();
  };
  // Both label and tip are translation keys and are translated here. Without a tip, the button has
  // no title.
  const button = (icon: LucideIcon, label: string, onClick: () => void, tip?: string) => (
    <Button
      variant="default"
      size="xs"
      leftSection={<Icon icon={icon} size={16} />}
      title={tip && translator.__(tip)}
      onClick={onSingleClick(onClick)}
    >
      {translator.__(label)}
    </Button>
  );
  // The permission fields hide a button only if they are exactly false. A recording that lacks
  // can_edit or can_download still gets the buttons.
  return (
    <footer className={styles.footer}>
      {button(Link, 'recorder_copy_link', () => actions.onCopyLink(recording))}
      {recording.can_edit !== false && button(UserPlus, 'recorder_share', () => actions.onOpenShare(recording.id))}
      {annotate && button(Pencil, 'clips_action_annotate', closeAnd(annotate))}
      {trim && button(Scissors, 'clips_action_trim', closeAnd(trim), 'clips_action_trim_title')}
      {isReady &&
        sendToChatAllowed &&
        button(MessageSquareShare, 'recorder_send_to_chat', () => actions.onSendToChat(recording))}
      {isReady &&
        recording.can_download !== false &&
        button(Download, 'recorder_download', () => actions.onDownload(recording.id))}
      <ActionsDropdown label={translator.__('clips_more')} direction="up" tooltip>
        <RecorderActionsMenu
          rec={recording}
          variant="viewer"
          handoffs={handoffs}
          sendToChatAllowed={sendToChatAllowed}
          actions={actions}
        />
      </ActionsDropdown>
    </footer>
  );
}
