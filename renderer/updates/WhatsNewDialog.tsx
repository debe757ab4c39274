/*
 * Lists the release notes of the known versions in a dialog and scrolls to one of them on request.
 * The store holds whether the dialog is open, which version is wanted and how loading the online
 * notes went. The selectors supply the list and a status for some versions, and each release
 * becomes a section with an id made from its version. The scrolling effect finds its target by
 * that same id, so both sides must use `elementId`.
 */
import { Badge } from '@mantine/core';
import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { notesForLanguage, RELEASE_NOTE_SECTIONS, type Release } from '../../common/releaseNotes';
import { ReturnFocus } from '../foundation/controls/ReturnFocus';
import { formatInZone } from '../foundation/dates/formatInZone';
import { Dialog } from '../foundation/dialogs/Dialog';
import type { AppDispatch, RootState } from '../foundation/store/store';
import { fillTemplate } from '../foundation/text/fillTemplate';
import { translator } from '../foundation/text/translator';
import { whatsNewClosed } from './appUpdateSlice';
import { type Tone, toneColors } from './updateSectionView';
import { type ReleaseStatus, selectReleaseNotes, selectReleaseStatuses, selectWhatsNew } from './updateSelectors';
import styles from './updates.module.css';

const ABOVE_OTHER_DIALOGS = 1065;
/**
 * Gives the dialog time to put its content into the document before the section is looked up.
 */
const SCROLL_DELAY_MS = 50;

/**
 * The `Record` type makes the compiler demand a tone for each release status.
 */
const statusTones: Record<ReleaseStatus, Tone> = {
  current: 'primary',
  ready: 'success',
  downloading: 'warning',
  available: 'info',
};

/**
 * Replaces the dots, so '1.2.3' gives 'whats-new-1-2-3'.
 */
const elementId = (version: string) => `whats-new-${version.replaceAll('.', '-')}`;

/** Formats a date. An invalid date is returned unchanged. */
function releaseDate(date: string): string {
  const instant = Date.parse(date);
  // The finite check must come first, because `toISOString` throws for an invalid date. The
  // comparison catches days that don't exist: '2026-02-30' may be parsed as 2 March, whose ISO
  // text starts with '2026-03-02', so the original text is returned.
  const isReal = Number.isFinite(instant) && new Date(instant).toISOString().startsWith(date);
  // A date without a time is parsed as midnight UTC. Formatting it in a zone west of UTC would
  // show the day before.
  return isReal ? formatInZone(instant, 'UTC', { dateStyle: 'long' }) : date;
}

interface ReleaseSectionProps {
  release: Release;
  status: ReleaseStatus | null;
  language: string;
}

/**
 * Shows one version. A release without a status gets a badge with the bare version in the
 * secondary colour.
 */
function ReleaseSection({ release, status, language }: ReleaseSectionProps) {
  const { version, date } = release;
  const notes = notesForLanguage(release, language);
  // Leaves out headings without notes. If no section remains, the summary is shown in their place.
  const sections = RELEASE_NOTE_SECTIONS.filter((section) => notes[section].length > 0);
  const pill = status
    ? fillTemplate('whats_new_version_with_status', { version, status: translator.__(`whats_new_status_${status}`) })
    : version;
  return (
    <section id={elementId(version)} className={styles.release}>
      <header>
        <h3>{releaseDate(date)}</h3>
        <Badge variant="light" color={toneColors[status ? statusTones[status] : 'secondary']}>
          {pill}
        </Badge>
      </header>
      {sections.length === 0 && <p>{notes.summary}</p>}
      {sections.map((section) => (
        <div key={section}>
          <h4>{translator.__(`whats_new_section_${section}`)}</h4>
          <ul>
            {notes[section].map((note) => (
              <li key={note}>{note}</li>
            ))}
          </ul>
        </div>
      ))}
    </section>
  );
}

export function WhatsNewDialog() {
  const dispatch = useDispatch<AppDispatch>();
  const { open, focusVersion, onlineStatus } = useSelector(selectWhatsNew);
  const releases = useSelector(selectReleaseNotes);
  const statuses = useSelector(selectReleaseStatuses);
  const language = useSelector((state: RootState) => state.common.appLanguage);

  // Scrolls to the requested version. When the online release notes have loaded, scrolls again, because they change the
  // list of versions.
  // biome-ignore lint/correctness/useExhaustiveDependencies: scrolls again for each new list
  useEffect(() => {
    if (!open || !focusVersion) return;
    // The element is looked up when the timer fires, not when the effect runs. If the version has
    // no section by then, nothing scrolls. The cleanup drops a pending scroll when the dialog
    // closes or the list changes, so only the latest one happens.
    const timer = setTimeout(() => document.getElementById(elementId(focusVersion))?.scrollIntoView(), SCROLL_DELAY_MS);
    return () => clearTimeout(timer);
  }, [open, focusVersion, releases]);

  // Matters for the text only while the list is empty. Releases that are already known stay
  // visible during loading.
  const isLoading = onlineStatus === 'loading';
  // While the online notes are loading, the wanted version may still arrive, so it is reported as
  // missing only afterwards.
  const isFocusMissing = focusVersion && !isLoading && !releases.some(({ version }) => version === focusVersion);
  return (
    <Dialog
      opened={open}
      size="lg"
      zIndex={ABOVE_OTHER_DIALOGS}
      title={translator.__('whats_new_title')}
      onClose={() => dispatch(whatsNewClosed())}
    >
      <ReturnFocus />
      {isFocusMissing && <p>{fillTemplate('whats_new_version_not_available', { version: focusVersion })}</p>}
      {releases.length === 0 && <p>{translator.__(isLoading ? 'whats_new_loading' : 'whats_new_empty')}</p>}
      {releases.map((release) => (
        <ReleaseSection
          key={release.version}
          release={release}
          status={statuses[release.version] ?? null}
          language={language}
        />
      ))}
      {onlineStatus === 'failed' && releases.length > 0 && (
        <p className={styles.muted}>{translator.__('whats_new_offline_hint')}</p>
      )}
    </Dialog>
  );
}
