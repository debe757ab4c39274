import { Button, Checkbox, Group, NumberInput, PasswordInput } from '@mantine/core';
import { useState } from 'react';
import { useSelector } from 'react-redux';
import { translator } from '../../foundation/text/translator';
import { selectRecorderSettings } from '../recorderSelectors';
import styles from './share.module.css';
import { clampLinkDays, linkExpiry } from './shareLinkRules';
import type { RecordingSharing } from './useRecordingShare';

const USUAL_DAYS = 7;
const USUAL_LIMIT = 30;

/** What a new public link allows. */
export function PublicLinkForm({ sharing, onClose }: { sharing: RecordingSharing; onClose: () => void }) {
  const mostDays = useSelector(selectRecorderSettings)?.publicLinkMaxDays ?? USUAL_LIMIT;
  const [days, setDays] = useState<number | string>(Math.max(1, Math.min(USUAL_DAYS, mostDays)));
  const [password, setPassword] = useState('');
  const [requireEmail, setRequireEmail] = useState(false);
  const [allowDownload, setAllowDownload] = useState(false);
  const create = () => {
    const expiresAt = linkExpiry(clampLinkDays(Number(days), mostDays));
    void sharing.createLink({ expiresAt, requireEmail, allowDownload, ...(password && { password }) });
    onClose();
  };
  return (
    <form
      className={styles.form}
      onSubmit={(event) => {
        event.preventDefault();
        create();
      }}
    >
      <div className={styles.pair}>
        <NumberInput
          data-autofocus
          label={translator.__('recorder_public_link_expires_in')}
          suffix={` ${translator.__('recorder_days')}`}
          min={1}
          max={mostDays}
          allowDecimal={false}
          value={days}
          onChange={setDays}
        />
        <PasswordInput
          label={translator.__('recorder_public_link_password')}
          placeholder={translator.__('recorder_optional')}
          autoComplete="new-password"
          value={password}
          onChange={({ currentTarget }) => setPassword(currentTarget.value)}
        />
      </div>
      <Checkbox
        label={translator.__('recorder_public_link_require_email')}
        checked={requireEmail}
        onChange={({ currentTarget }) => setRequireEmail(currentTarget.checked)}
      />
      <Checkbox
        label={translator.__('recorder_public_link_allow_download')}
        checked={allowDownload}
        onChange={({ currentTarget }) => setAllowDownload(currentTarget.checked)}
      />
      <Group justify="flex-end" gap="xs">
        <Button variant="default" onClick={onClose}>
          {translator.__('cancel_word')}
        </Button>
        <Button type="submit" loading={sharing.isCreating}>
          {translator.__('recorder_public_link_create')}
        </Button>
      </Group>
    </form>
  );
}
