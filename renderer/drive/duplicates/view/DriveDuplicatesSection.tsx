/*
 * Draws one kind of duplicates as a titled section with a hint and the list of its groups.
 * DriveToolRows receives the groups and a function that draws each one as a list item, and the
 * access object passes through unchanged, which the memoized groups rely on.
 */
import { DriveToolRows } from '../../cards/DriveToolRows';
import { driveText } from '../../text/driveText';
import type { DuplicatesReview } from '../duplicatesReview';
import { DriveDuplicateGroup } from './DriveDuplicateGroup';
import styles from './DriveDuplicates.module.css';
import type { DuplicatesAccess } from './duplicatesAccess';

type DriveDuplicatesSectionProps = DuplicatesReview['sections'][number] & { access: DuplicatesAccess };

/** Shows all groups of one kind, for example identical files. */
export function DriveDuplicatesSection({ kind, groups, access }: DriveDuplicatesSectionProps) {
  // A kind without groups leaves no heading behind.
  if (groups.length === 0) return null;
  const label = driveText(`dup_${kind}`);
  const hints = [driveText(`dup_${kind}_hint`)];
  // The extra sentence speaks of selected files, so it is shown only when checkboxes exist.
  if (kind === 'identical' && access.canTrash) hints.push(driveText('dup_identical_selected'));
  return (
    <section className={styles.section} aria-label={label} data-duplicate-kind={kind}>
      <h2>{label}</h2>
      <p className={styles.hint}>{hints.join(' ')}</p>
      <DriveToolRows
        className={styles.groups}
        rows={groups}
        draw={(group) => (
          <li key={group.key}>
            <DriveDuplicateGroup group={group} access={access} />
          </li>
        )}
      />
    </section>
  );
}
