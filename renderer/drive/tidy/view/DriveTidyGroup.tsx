/*
 * Draws one proposed destination folder: a heading with the folder's name and reason, then the
 * files that would move there. The group's data comes in ready-made and nothing is stored here, so
 * every edit leaves through `commands` and returns as a new `group`. The same `commands` object is
 * handed on to each `DriveTidyRow`, which compares it by reference. A new folder gets a text field
 * in the heading, while an existing one gets plain text.
 */
import { TextInput } from '@mantine/core';
import { TriangleAlert } from 'lucide-react';
import { Icon } from '../../../foundation/controls/Icon';
import { translateFormat } from '../../../foundation/text/translateFormat';
import { DriveToolRows } from '../../cards/DriveToolRows';
import tool from '../../cards/tool.module.css';
import { DriveIcon } from '../../text/DriveIcon';
import { driveText } from '../../text/driveText';
import type { TidyReviewGroup } from '../tidyReview';
import { DriveTidyRow, type TidyRowCommands } from './DriveTidyRow';
import styles from './DriveTidyView.module.css';
import { tidyCountText, tidyFolderText } from './tidyTexts';

/**
 * Limits only what the user can type or paste. The browser doesn't shorten a longer name that
 * arrives through `value`.
 */
const LONGEST_NAME = 250;

export interface TidyGroupCommands extends TidyRowCommands {
  onRename: (groupKey: string, name: string) => void;
}

interface DriveTidyGroupProps {
  group: TidyReviewGroup;
  applying: boolean;
  commands: TidyGroupCommands;
}

/**
 * The field is controlled: each keystroke goes to `onRename` with the group's key, and the text
 * changes only when the new name comes back in `group`. While `nameError` is set, it selects the
 * message through the key `tidy_name_` plus its value.
 */
function NewFolderName({ group, applying, commands }: DriveTidyGroupProps) {
  const { key, name, nameError } = group;
  return (
    <div className={styles.newFolder}>
      <TextInput
        className={styles.newName}
        size="xs"
        maxLength={LONGEST_NAME}
        aria-label={driveText('tidy_folder_name')}
        value={name}
        disabled={applying}
        error={nameError && driveText(`tidy_name_${nameError}`)}
        onChange={({ currentTarget }) => commands.onRename(key, currentTarget.value)}
      />
      <span className={`${tool.tag} ${styles.newTag}`} data-accent>
        {driveText('tidy_new_folder')}
      </span>
    </div>
  );
}

/**
 * Builds the text key from two choices. A picked folder with the path "Work" uses
 * `drive_tidy_picked_in`, and an existing folder without a path uses `tidy_existing_folder`. An
 * empty path counts as no path.
 */
function FolderName({ group: { name, path, picked } }: { group: TidyReviewGroup }) {
  const kind = picked ? 'picked' : 'existing';
  return (
    <div className={styles.folder}>
      <strong className={styles.folderName} title={name} dir="auto">
        {name}
      </strong>
      <span className={styles.muted}>
        {path ? translateFormat(`drive_tidy_${kind}_in`, { path }) : driveText(`tidy_${kind}_folder`)}
      </span>
    </div>
  );
}

/**
 * A group without rows keeps its heading and shows a note, so its name can still be edited after
 * the last file has left it.
 */
export function DriveTidyGroup({ group, applying, commands }: DriveTidyGroupProps) {
  const { key, kind, name, reason, byNames, rows, holdsAccessChange } = group;
  const label = tidyFolderText(name);
  return (
    <section className={styles.group} aria-label={label} data-tidy-group={key}>
      <header className={styles.head}>
        <DriveIcon name={kind === 'new' ? 'folder-plus' : 'folder'} size={20} />
        <div className={styles.about}>
          {kind === 'new' ? (
            <NewFolderName group={group} applying={applying} commands={commands} />
          ) : (
            <FolderName group={group} />
          )}
          {(reason || byNames) && (
            <p className={styles.reason}>
              {reason && <span dir="auto">{reason}</span>}
              {byNames && <span className={tool.tag}>{driveText('tidy_basis_names')}</span>}
            </p>
          )}
          {holdsAccessChange && (
            <p className={styles.accessNote}>
              <Icon icon={TriangleAlert} size={14} />
              {driveText('tidy_group_access')}
            </p>
          )}
        </div>
        <span className={styles.count}>{tidyCountText('files_count', rows.length)}</span>
      </header>
      {rows.length === 0 && <p className={styles.none}>{driveText('tidy_no_files')}</p>}
      <DriveToolRows
        className={styles.rows}
        label={label}
        rows={rows}
        draw={(row) => <DriveTidyRow key={row.id} row={row} groupKey={key} applying={applying} commands={commands} />}
      />
    </section>
  );
}
