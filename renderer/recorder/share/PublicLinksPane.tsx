/*
 * Lists a recording's public links, with buttons to copy or revoke each one and a form for
 * creating another. Requests run through the `sharing` object from the parent, so this code itself
 * holds only whether the form is open. The open form takes the place of the hint and the create
 * button. Its settings arrive in `linkForm` and therefore outlive it. When the links are null and
 * nothing is running, a message with a retry action appears.
 */
import { Badge, Button } from '@mantine/core';
import { Ban, Eye, Globe, Link, Plus } from 'lucide-react';
import { useRef, useState } from 'react';
import { useRestoreFocus } from '../../composer/focus/useRestoreFocus';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { DateTime } from '../../foundation/dates/DateTime';
import { translator } from '../../foundation/text/translator';
import { LoadFailure } from '../LoadFailure';
import { recorderText } from '../recorderText';
import type { ShareLink } from '../service/recorderRecords';
import { type LinkFormState, PublicLinkForm } from './PublicLinkForm';
import styles from './share.module.css';
import { isActiveLink } from './shareLinkRules';
import type { RecordingSharing } from './useRecordingShare';

interface PublicLinksPaneProps {
  /** Null when loading failed. */
  links: readonly ShareLink[] | null;
  /**
   * When false, the pane shows a single hint and neither the existing links nor the form.
   */
  isEnabled: boolean;
  /**
   * The other tabs get the same object, so a request started there also disables the revoke and
   * create buttons here.
   */
  sharing: RecordingSharing;
  linkForm: LinkFormState;
}

/**
 * Without a date, the words for "no expiry" are returned. A date that can't be parsed, such as
 * "soon", gives NaN and then an empty string, so the row shows no expiry at all.
 */
function expiryWords(expiresAt: string | null | undefined): string {
  if (!expiresAt) return translator.__('recorder_link_no_expiry');
  const at = Date.parse(expiresAt);
  return Number.isNaN(at) ? '' : recorderText('recorder_link_expires', { date: new DateTime(at).showDate() });
}

function LinkRow({ link, sharing }: { link: ShareLink; sharing: RecordingSharing }) {
  // A link without a status counts as active, so the status badge appears only when there is a
  // status other than "active" to print.
  const isActive = isActiveLink(link);
  const copy = translator.__('recorder_copy_link');
  const revoke = translator.__('recorder_public_link_revoke');
  return (
    <li className={isActive ? undefined : styles.inactive}>
      <Icon icon={Globe} size={16} />
      <span className={styles.person}>
        <code title={link.url}>{link.url}</code>
        <small className={styles.marks}>
          {!isActive && <Badge size="xs">{link.status}</Badge>}
          {expiryWords(link.expires_at)}
          {link.password && (
            <Badge size="xs" variant="light">
              {translator.__('recorder_public_link_password')}
            </Badge>
          )}
          {link.require_email && (
            <Badge size="xs" variant="light">
              {translator.__('recorder_public_link_email_badge')}
            </Badge>
          )}
          {typeof link.view_count === 'number' && (
            <span className={styles.views}>
              <Icon icon={Eye} size={13} /> {link.view_count}
            </span>
          )}
        </small>
      </span>
      <button
        type="button"
        className={controls.iconButton}
        title={copy}
        aria-label={copy}
        onClick={() => void sharing.copyPublicLink(link)}
      >
        <Icon icon={Link} />
      </button>
      <button
        type="button"
        className={controls.iconButton}
        title={revoke}
        aria-label={revoke}
        disabled={sharing.isBusy}
        onClick={onSingleClick(() => void sharing.revokeLink(link.id))}
      >
        <Icon icon={Ban} />
      </button>
    </li>
  );
}

export function PublicLinksPane({ links, isEnabled, sharing, linkForm }: PublicLinksPaneProps) {
  const [isFormOpen, setFormOpen] = useState(false);
  const opener = useRef<HTMLButtonElement>(null);
  // The button is unmounted while the form is open, and can't be used during a request, so all
  // three states count. The function reads the ref late, because closing the form mounts a new
  // button element.
  useRestoreFocus(isFormOpen || sharing.isCreating || sharing.isBusy, () => opener.current);
  if (!isEnabled) return <p className={styles.hint}>{translator.__('recorder_public_links_off')}</p>;
  // False for null links, so that a failed load isn't described as "no links yet".
  const isEmpty = links?.length === 0;
  return (
    <>
      {!isFormOpen && (
        <div className={styles.intro}>
          <p className={styles.hint}>
            {translator.__(isEmpty ? 'recorder_public_links_none' : 'recorder_public_links_hint')}
          </p>
          <Button
            ref={opener}
            size="xs"
            leftSection={<Icon icon={Plus} size={16} />}
            disabled={sharing.isBusy}
            loading={sharing.isCreating}
            onClick={() => setFormOpen(true)}
          >
            {translator.__('recorder_public_link_create')}
          </Button>
        </div>
      )}
      {isFormOpen && <PublicLinkForm {...linkForm} sharing={sharing} onClose={() => setFormOpen(false)} />}
      {!links && !sharing.isBusy && <LoadFailure text="recorder_public_links_failed" onRetry={sharing.reload} />}
      <ul className={styles.rows}>
        {links?.map((link) => (
          <LinkRow key={link.id} link={link} sharing={sharing} />
        ))}
      </ul>
    </>
  );
}
