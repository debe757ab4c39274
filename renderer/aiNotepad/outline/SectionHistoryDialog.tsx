/*
 * Shows the versions of a section and lets the user restore an earlier one or apply a rewrite that
 * was only proposed. The caller loads the versions and carries out the restore; the dialog only
 * derives labels and the current version from the list. That version is worked out once for the
 * whole list and then decides, row by row, between a badge and a button.
 */
import { Badge, Button } from '@mantine/core';
import { ListPlaceholder } from '../../foundation/controls/ListPlaceholder';
import { Spinner } from '../../foundation/controls/Spinner';
import { formatInZone } from '../../foundation/dates/formatInZone';
import { getUserTimeZone } from '../../foundation/dates/timeZones';
import { Dialog } from '../../foundation/dialogs/Dialog';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { SectionVersion } from '../records/sectionRecords';
import styles from './sections.module.css';

/**
 * Each type listed here needs a translation, such as `ai_notepad_section_change_manual`.
 */
const knownChanges = ['ai_proposal', 'ai_revision', 'manual', 'restored'];

/**
 * Types that aren't in `knownChanges` still get a readable but untranslated label. For example,
 * `bulk_import` becomes "Bulk import".
 */
function changeTypeLabel(type: string): string {
  if (knownChanges.includes(type)) return translator.__(`ai_notepad_section_change_${type}`);
  const text = type.replaceAll('_', ' ').trim();
  return text.charAt(0).toUpperCase() + text.slice(1);
}

/** True for a rewrite by the AI that was never applied. */
const isProposalVersion = ({ change_type: type, proposal }: SectionVersion): boolean =>
  type === 'ai_proposal' || Boolean(proposal);

/** Returns the version of the section that the note shows now. */
function latestOf(versions: readonly SectionVersion[]): SectionVersion | undefined {
  // Proposals have version numbers too, but their text isn't in the note. With versions 2 and 3
  // applied and 4 only proposed, the result is 3. The list may be in any order, and it is
  // undefined if nothing was applied.
  const applied = versions.filter((version) => !isProposalVersion(version));
  return applied.reduce<SectionVersion | undefined>(
    (latest, version) => (latest && latest.version_number >= version.version_number ? latest : version),
    undefined,
  );
}

/**
 * Includes the separator, so that the text can directly follow the author's name. If the formatter
 * returns an empty string, the separator is dropped as well.
 */
function whenOf(createdAt: string | null | undefined): string {
  const time = formatInZone(createdAt ?? '', getUserTimeZone(), { dateStyle: 'medium', timeStyle: 'short' });
  return time && ` · ${time}`;
}

interface SectionHistoryDialogProps {
  isOpen: boolean;
  sectionLabel: string;
  /** Null when the versions couldn't be loaded. */
  versions: readonly SectionVersion[] | null;
  /**
   * Takes precedence over `versions`, so a list from an earlier load is hidden during a reload.
   */
  isLoading: boolean;
  /**
   * Disables the buttons of all rows, so that a second restore can't be started meanwhile.
   */
  isRestoring: boolean;
  onRestore: (id: SectionVersion['id'], version: SectionVersion) => void;
  onReload: () => void;
  onClose: () => void;
}

/**
 * The current version has no button, because it is already in the note. A proposal can't be the
 * current version, so it always offers its button, with the wording for applying instead of
 * restoring.
 */
function VersionRow({
  version,
  isLatest,
  isRestoring,
  onRestore,
}: Pick<SectionHistoryDialogProps, 'isRestoring' | 'onRestore'> & { version: SectionVersion; isLatest: boolean }) {
  const { id, version_number: number, change_type: type, changed_by: author, created_at: createdAt } = version;
  const isProposal = isProposalVersion(version);
  return (
    <li className={styles.version}>
      <div className={styles.versionText}>
        <div className={styles.versionName}>
          {translateFormat('ai_notepad_section_version_n', { n: String(number) })}
          <Badge variant="default">{changeTypeLabel(type)}</Badge>
          {isLatest && <Badge>{translator.__('ai_notepad_section_version_latest')}</Badge>}
        </div>
        {isProposal && <div className={styles.hint}>{translator.__('ai_notepad_section_proposal_hint')}</div>}
        <div className={styles.hint}>
          {author?.name ?? translator.__('ai_notepad_section_version_system')}
          {whenOf(createdAt)}
        </div>
        <div className={styles.preview}>{version.content_preview}</div>
      </div>
      {!isLatest && (
        <Button
          size="xs"
          variant={isProposal ? 'filled' : 'default'}
          disabled={isRestoring}
          onClick={() => onRestore(id, version)}
        >
          {translator.__(isProposal ? 'ai_notepad_section_version_apply' : 'ai_notepad_section_restore')}
        </Button>
      )}
    </li>
  );
}

/**
 * Keeps a failed load apart from an empty history: null offers a reload, while an empty list only
 * says that there are no versions.
 */
export function SectionHistoryDialog(props: SectionHistoryDialogProps) {
  const { isOpen, sectionLabel, versions, isLoading, onReload, onClose } = props;
  // This is an object from the same list, so the rows can be compared with it by identity. If it
  // is undefined, no row has the badge and each one has a button.
  const latest = latestOf(versions ?? []);
  return (
    <Dialog
      opened={isOpen}
      onClose={onClose}
      title={translateFormat('ai_notepad_section_history_title', { section: sectionLabel })}
    >
      {isLoading && (
        <div className={styles.loading}>
          <Spinner size={18} />
          {translator.__('ai_notepad_loading')}
        </div>
      )}
      {!isLoading && !versions && (
        <ListPlaceholder state="failed" text={translator.__('ai_notepad_part_unread')} onRetry={onReload} />
      )}
      {!isLoading && versions?.length === 0 && <p>{translator.__('ai_notepad_section_no_history')}</p>}
      {!isLoading && versions && (
        <ul className={styles.versions}>
          {versions.map((version) => (
            <VersionRow {...props} key={version.id} version={version} isLatest={version === latest} />
          ))}
        </ul>
      )}
    </Dialog>
  );
}
