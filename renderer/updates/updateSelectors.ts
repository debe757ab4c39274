/*
 * Derives what the menu, the prompts and the release notes show about updates from the store. The
 * running version links the parts: it goes into the built-in notes that are merged with the online
 * ones, picks the current release and decides the label of each release. Selectors made with
 * createSelector return the same object until their inputs change, so components that use them
 * don't render again without need.
 */
import { createSelector } from '@reduxjs/toolkit';
import { builtInReleases, hasReleaseNotes, mergeReleases, type Release } from '../../common/releaseNotes';
import { compareSemver } from '../../common/semver';
import type { UpdatePhase, UpdateState } from '../../common/updateState';
import { getAppVersion } from '../foundation/identity/appIdentity';
import type { RootState } from '../foundation/store/store';
import { builtInReleaseNotes } from './builtInReleaseNotes';

export type ReleaseStatus = 'current' | 'available' | 'downloading' | 'ready';

export const selectUpdateStatus = (state: RootState): UpdateState | null => state.appUpdate.status;
export const selectWhatsNew = (state: RootState) => state.appUpdate.whatsNew;
/**
 * Until a status has arrived, the app's own version is used, so the release notes don't have to
 * wait for it.
 */
const selectRunningVersion = (state: RootState) => selectUpdateStatus(state)?.currentVersion ?? getAppVersion();

export const selectRestartReady = createSelector(selectUpdateStatus, (status) =>
  status?.phase === 'ready'
    ? { version: status.availableVersion, held: status.held, isRestarting: status.isRestarting }
    : null,
);

export const selectAllowUpdatesPrompt = createSelector(selectUpdateStatus, (status) =>
  status?.phase === 'needs-password' ? { version: status.availableVersion } : null,
);

export const selectHelpMenuUpdateAction = createSelector(selectUpdateStatus, (status) => {
  if (!status) return null;
  const { phase, policy, held, isRestarting = false, currentVersion: version } = status;
  // A finished download is handled before the policy is looked at. While it is held or already
  // restarting, the entry stays but is disabled.
  if (phase === 'ready') return { action: 'restart', disabled: held || isRestarting, version } as const;
  const canCheck = policy === 'auto' || policy === 'download';
  return { action: canCheck ? 'check' : 'about', disabled: false, version } as const;
});

/**
 * The release notes of all versions, the newest first. If a version has both online and built-in release notes, the
 * online ones are used.
 */
export const selectReleaseNotes = createSelector(
  selectRunningVersion,
  (state: RootState) => selectWhatsNew(state).online,
  (running, online): Release[] => mergeReleases(builtInReleases(builtInReleaseNotes, running), online),
);

export const selectCurrentRelease = createSelector(
  selectReleaseNotes,
  selectRunningVersion,
  (releases, running) => releases.find(({ version }) => version === running) ?? null,
);

/**
 * Only the English notes are checked for content. A running version without a release counts as
 * seen.
 */
export function selectHasUnseenWhatsNew(state: RootState): boolean {
  const release = selectCurrentRelease(state);
  return Boolean(release && release.version !== selectWhatsNew(state).seenVersion && hasReleaseNotes(release.notes.en));
}

/**
 * Phases that are missing here, such as error, leave the offered release without a label.
 */
const offeredStatus: Partial<Record<UpdatePhase, ReleaseStatus>> = {
  available: 'available',
  'needs-password': 'available',
  downloading: 'downloading',
  ready: 'ready',
};

export const selectReleaseStatuses = createSelector(
  selectReleaseNotes,
  selectRunningVersion,
  selectUpdateStatus,
  (releases, running, status): Record<string, ReleaseStatus | null> => {
    const statusOf = (version: string): ReleaseStatus | null => {
      if (version === running) return 'current';
      // With 2.0.0 running and 2.1.0 downloading, 2.1.0 gets downloading. An offer that isn't
      // newer than the running version gets no label.
      const isOffered = version === status?.availableVersion && compareSemver(version, running) === 1;
      return (isOffered && status && offeredStatus[status.phase]) || null;
    };
    return Object.fromEntries(releases.map(({ version }) => [version, statusOf(version)]));
  },
);
