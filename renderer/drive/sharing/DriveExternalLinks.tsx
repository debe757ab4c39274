/*
 * Lists an item's links for people outside the company, and lets the user create, copy and revoke
 * them. Links and settings are read from `model.state`; creating and revoking go through
 * `model.access`, and the form keeps only its own field values. When external links are switched
 * off, the form disappears and copying is disabled, but existing links stay listed and can still
 * be revoked.
 */
import { Button, TextInput } from '@mantine/core';
import { Link } from 'lucide-react';
import { type ReactNode, type SubmitEvent, useId, useState } from 'react';
import { DAY_MS } from '../../../common/durations';
import { Icon } from '../../foundation/controls/Icon';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { PasswordField } from '../../foundation/controls/PasswordField';
import { showToast } from '../../foundation/utils/showToast';
import type { DriveExternalLink } from '../../server/apiSchemas/drive';
import type { DrivePanelModel } from '../panel/drivePanelModel';
import { driveText } from '../text/driveText';
import { formatDriveDate } from '../text/formatDriveDate';
import styles from './sharing.module.css';

/**
 * Serves both as the suggested lifetime of a link and as the maximum if the settings don't give
 * one.
 */
const USUAL_DAYS = 7;

interface DriveExternalLinksProps {
  model: DrivePanelModel;
  isBlocked: boolean;
}

/** Creates a link for people outside the company. The browser checks the fields before the form is submitted. */
function NewLinkForm({ model, isBlocked }: DriveExternalLinksProps) {
  const settings = model.state.config?.settings;
  const { external_link_require_password: isPasswordRequired = false, external_link_max_days: mostDays = USUAL_DAYS } =
    settings ?? {};
  const [password, setPassword] = useState('');
  // With a maximum of 14 the field starts at 7, with a maximum of 3 it starts at 3. The value is
  // used on the first render only, which is enough because the form isn't drawn before the
  // settings are there. It is kept as text so that the field can be empty while the user types.
  const [days, setDays] = useState(String(Math.min(USUAL_DAYS, mostDays)));
  const [limit, setLimit] = useState('');

  const create = async (event: SubmitEvent) => {
    event.preventDefault();
    if (isBlocked) return;
    // The expiry is counted from the moment of submitting, so "2" means 48 hours from now. An
    // empty limit is left out of the request entirely, because `Number('')` would turn it into 0.
    const isCreated = await model.access({
      kind: 'createLink',
      password,
      expires_at: new Date(Date.now() + Number(days) * DAY_MS).toISOString(),
      ...(limit !== '' && { download_limit: Number(limit) }),
    });
    // The password is cleared only after a success, so a failed attempt can be repeated. The days
    // and the limit stay for the next link.
    if (isCreated) setPassword('');
  };
  return (
    <form className={styles.fields} onSubmit={create}>
      <PasswordField
        label={driveText(isPasswordRequired ? 'password_required' : 'password_optional')}
        autoComplete="new-password"
        required={isPasswordRequired}
        withAsterisk={false}
        disabled={isBlocked}
        value={password}
        onChange={({ currentTarget }) => setPassword(currentTarget.value)}
      />
      <TextInput
        type="number"
        label={driveText('expires_in_days')}
        description={`${driveText('maximum')} ${mostDays}`}
        inputWrapperOrder={['label', 'input', 'description']}
        required
        withAsterisk={false}
        min={1}
        max={mostDays}
        step={1}
        disabled={isBlocked}
        value={days}
        onChange={({ currentTarget }) => setDays(currentTarget.value)}
      />
      <TextInput
        type="number"
        label={driveText('download_limit')}
        min={1}
        step={1}
        disabled={isBlocked}
        value={limit}
        onChange={({ currentTarget }) => setLimit(currentTarget.value)}
      />
      <Button type="submit" disabled={isBlocked}>
        {driveText('create_link')}
      </Button>
    </form>
  );
}

export function DriveExternalLinks({ model, isBlocked, loading }: DriveExternalLinksProps & { loading: ReactNode }) {
  const { config, links, linksPage, linksPages } = model.state;
  // While `config` is absent, links count as switched off.
  const isOffered = config?.settings.external_links_enabled === true;
  const headingId = useId();
  // The success message waits for `copyText`, and a rejected copy shows an error instead.
  const copy = async (address: string) => {
    try {
      await model.copyText(address);
      showToast('drive_link_copied', 'success');
    } catch {
      showToast('copy_failed', 'error');
    }
  };

  // A link without a `state` counts as live. Any other state than "live", such as "expired",
  // disables "Copy link" but not "Revoke link", which depends only on `isBlocked` and the
  // permission for destructive actions.
  const drawLink = ({ id, public_url, expires_at, password_required, state }: DriveExternalLink) => {
    const isLive = !state || state === 'live';
    const expiry = `${driveText('expires')} ${formatDriveDate(expires_at)}`;
    return (
      <li key={id} className={styles.member}>
        <Icon icon={Link} size={16} />
        <span className={styles.words}>
          {password_required ? `${expiry} · ${driveText('password_protected')}` : expiry}
        </span>
        <Button
          size="xs"
          variant="default"
          disabled={!isOffered || isBlocked || !isLive}
          onClick={() => void copy(public_url)}
        >
          {driveText('copy_link')}
        </Button>
        <Button
          size="xs"
          variant="subtle"
          color="red"
          disabled={isBlocked || !model.actionAccess.destructive}
          // When a link is revoked, the next one moves under the pointer. `onSingleClick` keeps a double click from
          // revoking both.
          onClick={onSingleClick(() => void model.access({ kind: 'revokeLink', id }))}
        >
          {driveText('revoke_link')}
        </Button>
      </li>
    );
  };

  return (
    <section className={styles.part} aria-labelledby={headingId}>
      <h3 className={styles.heading}>
        <span id={headingId}>{driveText('external_links')}</span>
        {loading}
      </h3>
      <p className={styles.hint}>{driveText(isOffered ? 'links_on' : 'links_off')}</p>
      {isOffered && <NewLinkForm model={model} isBlocked={isBlocked} />}
      {links.length > 0 && <ul className={styles.members}>{links.map(drawLink)}</ul>}
      {linksPage < linksPages && (
        <Button
          className={styles.more}
          size="xs"
          variant="default"
          disabled={isBlocked}
          onClick={() => void model.moreAccess('links')}
        >
          {driveText('load_more')}
        </Button>
      )}
    </section>
  );
}
