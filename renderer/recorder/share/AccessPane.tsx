/*
 * Shows a recording's visibility together with its link. The pane keeps no state of its own: it
 * derives what it shows from `detail` and hands changes and copying to `sharing`, so a new choice
 * appears only when `detail` changes. The choice is locked while `sharing` is busy or when the
 * server says that the user can't edit the recording.
 */
import { Button, TextInput } from '@mantine/core';
import { Link } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import { VisibilityChoice } from '../library/VisibilityChoice';
import { normalizeVisibility } from '../recorderLabels';
import { recordingWebUrl } from '../service/recorderService';
import styles from './share.module.css';
import type { RecordingSharing } from './useRecordingShare';

interface AccessPaneProps {
  detail: NonNullable<RecordingSharing['detail']>;
  sharing: RecordingSharing;
}

/** Lets the user choose who can see the recording, and copy its link. */
export function AccessPane({ detail: { recording, publicLinksEnabled }, sharing }: AccessPaneProps) {
  const visibility = normalizeVisibility(recording.visibility);
  // The server's own address takes precedence. The final '' keeps the text field controlled when
  // the company's address is unknown too.
  const page = recording.web_url || recordingWebUrl(recording.id) || '';
  // The public link is shown only for 'anyone'. With another visibility, a `public_url` is passed
  // over even if there is one. When 'anyone' has no public link, the address of the page is shown
  // instead.
  const address = (visibility === 'anyone' && recording.public_url) || page;
  return (
    <>
      <VisibilityChoice
        label="recorder_share_who_can_see"
        value={visibility}
        withPublic={publicLinksEnabled}
        disabled={sharing.isBusy || recording.can_edit === false}
        onChange={(chosen) => void sharing.setVisibility(chosen)}
      />
      <div className={styles.link}>
        <TextInput
          readOnly
          aria-label={translator.__('recorder_link')}
          value={address}
          onFocus={({ currentTarget }) => currentTarget.select()}
        />
        <Button variant="default" leftSection={<Icon icon={Link} size={16} />} onClick={sharing.copyLink}>
          {translator.__('recorder_copy_link')}
        </Button>
      </div>
      {visibility && <p className={styles.hint}>{translator.__(`recorder_link_hint_${visibility}`)}</p>}
    </>
  );
}
