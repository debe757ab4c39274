/*
 * Collects the options for a public link and creates it. The lifetime and the check boxes are in
 * `choices`, which the parent holds, so they can outlast the form, while the password is local
 * state and is lost when the form unmounts. Submitting turns the days into an expiry time, starts
 * `sharing.createLink` and closes the form at once, so the form itself doesn't report the outcome.
 */
import { Button, Checkbox, Group, NumberInput, PasswordInput } from '@mantine/core';
import { useState } from 'react';
import { translator } from '../../foundation/text/translator';
import styles from './share.module.css';
import { clampLinkDays, linkExpiry } from './shareLinkRules';
import type { RecordingSharing } from './useRecordingShare';

const USUAL_DAYS = 7;

export interface LinkChoices {
  /** Lifetime of the link in days, as entered by the user. Undefined while the field shows the default. */
  days?: number | string;
  requireEmail: boolean;
  allowDownload: boolean;
}

export interface LinkFormState {
  choices: LinkChoices;
  /** Maximum lifetime of a link in days, as set by the company. */
  mostDays: number;
  /**
   * Receives the complete choices, not just the changed one.
   */
  onChoices: (choices: LinkChoices) => void;
}

interface PublicLinkFormProps extends LinkFormState {
  sharing: RecordingSharing;
  onClose: () => void;
}

export function PublicLinkForm({ choices, mostDays, onChoices, sharing, onClose }: PublicLinkFormProps) {
  // The default is 7 days within the company's limit: a limit of 30 gives 7, 3 gives 3, and 0
  // still gives 1. It replaces only undefined, so a field that the user has emptied stays empty
  // instead of jumping back to 7.
  const { days = Math.max(1, Math.min(USUAL_DAYS, mostDays)), requireEmail, allowDownload } = choices;
  // Spreads `choices` rather than the values above, so ticking a check box doesn't store the
  // default lifetime as if the user had entered it.
  const change = (part: Partial<LinkChoices>) => onChoices({ ...choices, ...part });
  const [password, setPassword] = useState('');
  const create = () => {
    // The field can hold a string, and `Number('')` is 0, so the entry goes through
    // `clampLinkDays` before the expiry time is calculated.
    const expiresAt = linkExpiry(clampLinkDays(Number(days), mostDays));
    // Spreading '' adds nothing, so without a password the property is absent.
    void sharing.createLink({ expiresAt, requireEmail, allowDownload, ...(password && { password }) });
    onClose();
  };
  return (
    <form
      className={styles.form}
      onSubmit={(event) => {
        // Otherwise, the browser would submit the form itself and load a new page.
        event.preventDefault();
        create();
      }}
    >
      <div className={styles.pair}>
        <NumberInput
          autoFocus
          // Otherwise, typing 30 would turn the 7 into 730.
          selectAllOnFocus
          label={translator.__('recorder_public_link_expires_in')}
          suffix={` ${translator.__('recorder_days')}`}
          min={1}
          max={mostDays}
          allowDecimal={false}
          value={days}
          onChange={(chosen) => change({ days: chosen })}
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
        onChange={({ currentTarget }) => change({ requireEmail: currentTarget.checked })}
      />
      <Checkbox
        label={translator.__('recorder_public_link_allow_download')}
        checked={allowDownload}
        onChange={({ currentTarget }) => change({ allowDownload: currentTarget.checked })}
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
