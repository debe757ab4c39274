/*
 * Draws the contents of the sharing dialog: the form for adding people, the list of who has
 * access, and the external links. The parts share one `model`: they read its state and request
 * changes through it, and one `isBlocked` flag disables their controls together. The only state
 * kept here is which member the user is being asked about, while each row keeps its own unsaved
 * role.
 */
import { Button } from '@mantine/core';
import { Building2 } from 'lucide-react';
import { useId, useState } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import type { DrivePanelModel } from '../panel/drivePanelModel';
import { driveGrantText, driveText } from '../text/driveText';
import { AddPeopleForm } from './AddPeopleForm';
import { DriveExternalLinks } from './DriveExternalLinks';
import { MemberRow } from './MemberRow';
import styles from './sharing.module.css';

interface DriveSharingDialogProps {
  model: DrivePanelModel;
  /** Called when the user types or chooses a name. If they don't add this person, the dialog warns before it closes. */
  onNamed: (name: string) => void;
  /** Called with the name of a person whose new role isn't saved yet, and with '' when there is none. */
  onNewRole: (name: string) => void;
}

export function DriveSharingDialog({ model, onNamed, onNewRole }: DriveSharingDialogProps) {
  const { busy, accessLoading, members, membersPage, membersPages, inheritedAudiences } = model.state;
  // Blocks changes both while another action runs and while the access list loads.
  const isBlocked = busy || accessLoading;
  // One id for the whole list, so at most one row asks its question at a time: clicking "Remove"
  // in a second row closes the question in the first.
  const [removingId, setRemovingId] = useState<string | null>(null);
  const headingId = useId();
  // Shown in the headings of both the members and the links. When nothing loads, the value is
  // false, which React draws as nothing.
  const loading = accessLoading && (
    <span className={styles.loading} role="status">
      <Spinner size={14} />
      {driveText('loading')}
    </span>
  );
  return (
    <>
      <AddPeopleForm model={model} isBlocked={isBlocked} onNamed={onNamed} />
      <section className={styles.part} aria-labelledby={headingId}>
        <h3 className={styles.heading}>
          <span id={headingId}>{driveText('who_has_access')}</span>
          {loading}
        </h3>
        <ul className={styles.members}>
          {inheritedAudiences.map((audience) => (
            <li key={audience} className={styles.member}>
              <span className={styles.audience}>
                <Icon icon={Building2} />
              </span>
              <span className={styles.words}>
                {driveGrantText(audience)} · {driveText('inherited_access')}
              </span>
            </li>
          ))}
          {members.map((member) => (
            <MemberRow
              key={member.id}
              model={model}
              member={member}
              isBlocked={isBlocked}
              isRemoving={member.id === removingId}
              onNewRole={onNewRole}
              onRemove={(isAsked) => setRemovingId(isAsked ? member.id : null)}
            />
          ))}
        </ul>
        {membersPage < membersPages && (
          <Button
            className={styles.more}
            size="xs"
            variant="default"
            disabled={isBlocked}
            onClick={() => void model.moreAccess('members')}
          >
            {driveText('load_more')}
          </Button>
        )}
      </section>
      <DriveExternalLinks model={model} isBlocked={isBlocked} loading={loading} />
    </>
  );
}
