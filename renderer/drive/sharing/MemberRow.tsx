/*
 * Draws one row of the access list, with controls that depend on the kind of access. A new role is
 * held in the row until "Update" sends it through `model.access`. Removal takes two steps: the row
 * asks its parent to open the question through `onRemove`, and only the confirming button sends
 * the request. Both requests leave the row as it is when they fail.
 */
import { Button } from '@mantine/core';
import { useRef, useState } from 'react';
import { useSelector } from 'react-redux';
import { ProfileImageContainer } from '../../foundation/controls/ProfileImageContainer';
import { useReportPendingName } from '../../foundation/searching/pendingName';
import type { RootState } from '../../foundation/store/store';
import type { DriveMembership, DriveRole } from '../../server/apiSchemas/drive';
import type { DrivePanelModel } from '../panel/drivePanelModel';
import { driveGrantText, driveText } from '../text/driveText';
import { RoleSelect } from './RoleSelect';
import styles from './sharing.module.css';

interface MemberRowProps {
  model: DrivePanelModel;
  member: DriveMembership;
  isBlocked: boolean;
  /** True while the user is asked whether to remove this person or group. */
  isRemoving: boolean;
  onNewRole: (name: string) => void;
  /**
   * True opens the question for this row, and false closes it.
   */
  onRemove: (isAsked: boolean) => void;
}

/** Shows a person or group with access to the item. Inherited access can only be changed in the parent folder. */
export function MemberRow({ model, member, isBlocked, isRemoving, onNewRole, onRemove }: MemberRowProps) {
  const { id, principal_id, principal_type, role, inherited, no_access_reason } = member;
  const { destructive } = model.actionAccess;
  const removeButton = useRef<HTMLButtonElement>(null);
  // `peopleById` has numeric keys, so the id is converted. The lookup also runs for groups, but
  // its result is drawn only for a person.
  const photo = useSelector(({ peopleData }: RootState) => peopleData.peopleById.get(Number(principal_id))?.photo);
  // Null means that the user has chosen nothing, and the list then shows the saved `role`.
  const [chosenRole, setChosenRole] = useState<DriveRole | null>(null);
  const name = member.name || member.principal_name || driveText('unnamed_person');
  const isPerson = principal_type === 'User';
  // Groups, inherited access and members with a `no_access_reason` show their role as plain text
  // instead of a list.
  const isEditable = isPerson && !inherited && !no_access_reason;
  // Going from "viewer" to "editor" and back to "viewer" leaves nothing to save, so "Update" is
  // hidden again.
  const hasNewRole = chosenRole !== null && chosenRole !== role;
  useReportPendingName(hasNewRole ? name : '', onNewRole);
  // Absent parts are dropped before joining, so an inherited viewer reads "Inherited access ·
  // Viewer".
  const parts = [
    inherited && driveText('inherited_access'),
    driveGrantText(role),
    no_access_reason && driveText('no_access'),
  ].filter(Boolean);

  // Uses the same "add" request as for a new person, with `principal_id` rather than the
  // membership's `id`. After a success the choice is cleared, so the row follows `member.role`
  // again; after a failure it stays selected.
  const update = async () => {
    if (chosenRole && (await model.access({ kind: 'add', id: principal_id, role: chosenRole }))) setChosenRole(null);
  };
  // Closing the question removes the focused "Cancel" button from the page, so the focus returns
  // to the button that opened it.
  const keep = () => {
    onRemove(false);
    removeButton.current?.focus();
  };
  // Removal identifies the membership by `id`, not the person by `principal_id`. If it fails, the
  // question stays open for another try.
  const remove = async () => {
    if (await model.access({ kind: 'remove', id })) onRemove(false);
  };
  return (
    <li className={styles.member}>
      <ProfileImageContainer name={name} photo={isPerson ? photo : null} svgSize={32} />
      <span className={styles.words}>
        <strong dir="auto" title={name}>
          {name}
        </strong>
        {!isEditable && <small>{parts.join(' · ')}</small>}
      </span>
      {isEditable && (
        <>
          <Button
            size="xs"
            variant="light"
            // The "Update" button is hidden until the user selects another role.
            className={hasNewRole ? undefined : styles.unused}
            aria-label={`${driveText('update')} ${driveText('role')} ${name}`}
            disabled={isBlocked || !hasNewRole}
            onClick={() => void update()}
          >
            {driveText('update')}
          </Button>
          <RoleSelect
            className={styles.role}
            ariaLabel={`${driveText('role')} ${name}`}
            value={chosenRole ?? role}
            disabled={isBlocked}
            onChange={setChosenRole}
          />
        </>
      )}
      {!inherited && (isEditable || destructive) && (
        <Button
          ref={removeButton}
          size="xs"
          variant="subtle"
          color="red"
          aria-label={`${driveText('remove')} ${name}`}
          aria-expanded={isRemoving}
          disabled={isBlocked || !destructive}
          onClick={() => onRemove(true)}
        >
          {driveText('remove')}
        </Button>
      )}
      {isRemoving && (
        <div className={styles.question} role="alertdialog" aria-label={`${driveText('remove')} ${name}`}>
          <p>{driveText('remove_question')}</p>
          <Button size="xs" variant="default" autoFocus onClick={keep}>
            {driveText('cancel')}
          </Button>
          <Button size="xs" color="red" disabled={isBlocked} onClick={() => void remove()}>
            {driveText('remove')}
          </Button>
        </div>
      )}
    </li>
  );
}
