/*
 * Turns the update state into what a settings section shows: a pill, a detail text, progress, at
 * most one action and the state of the check button. The policy picks the function that builds
 * most of the view, and under the automatic policies the phase picks it from a table. The last
 * step adds the version whose notes can be read and the time of the last check, because both need
 * the policy as well.
 */
import type { UpdatePhase, UpdateState } from '../../common/updateState';
import { describeWhen, whenText } from '../foundation/dates/whenLabels';
import { fillTemplate } from '../foundation/text/fillTemplate';
import { translator } from '../foundation/text/translator';
import { updateErrorDetailKeys, updateErrorPillKeys } from './updateErrorKeys';

export type Tone = 'primary' | 'secondary' | 'info' | 'success' | 'warning' | 'danger';
type UpdateOperation = 'restart' | 'download' | 'allow' | 'check';

/** Colour names of the UI toolkit. Undefined means the company's accent colour. */
export const toneColors: Record<Tone, string | undefined> = {
  primary: undefined,
  secondary: 'gray',
  info: 'blue',
  success: 'green',
  warning: 'yellow',
  danger: 'red',
};

interface UpdateSectionView {
  pill: { text: string; tone: Tone } | null;
  detail: string;
  /** Percentage of the download. Null when the size is unknown, and undefined when nothing is being downloaded. */
  progress?: number | null;
  action?: { operation: UpdateOperation; text: string; isHeld?: boolean; isBusy?: boolean };
  /**
   * The new version whose release notes the user can read before installing it. Null when no new version is offered.
   */
  whatsInIt: string | null;
  check: 'enabled' | 'disabled' | 'hidden';
  lastChecked: string | null;
}

type PhaseView = Pick<UpdateSectionView, 'pill' | 'detail' | 'progress' | 'action' | 'check'>;

const pill = (key: string, tone: Tone) => ({ text: translator.__(key), tone });

/**
 * Neither branch returns an action and both hide the check, so the user can't start anything here.
 * A required version only turns the neutral pill into a warning.
 */
function managedView({ availableVersion, requiredVersion }: UpdateState): PhaseView {
  if (!requiredVersion) {
    return {
      pill: pill('update_pill_managed', 'secondary'),
      detail: translator.__('update_managed_detail'),
      check: 'hidden',
    };
  }
  // The offered version goes before the required one: with 2.1.0 offered and 2.0.5 required, the
  // text names 2.1.0.
  const detail = fillTemplate('update_required_managed_detail', { version: availableVersion ?? requiredVersion });
  return { pill: pill('update_required_title', 'warning'), detail, check: 'hidden' };
}

const offView = (): PhaseView => ({
  pill: pill('update_pill_off', 'secondary'),
  detail: translator.__('update_off_detail'),
  check: 'hidden',
});

/**
 * The Record type demands an entry for each phase, so a new phase doesn't compile until it has a
 * view. The second parameter is the offered version, or an empty string if there is none.
 */
const phaseViews: Record<UpdatePhase, (state: UpdateState, version: string) => PhaseView> = {
  idle: () => ({ pill: null, detail: translator.__('update_idle_detail'), check: 'enabled' }),
  checking: () => ({
    pill: pill('update_pill_checking', 'info'),
    detail: translator.__('update_checking_detail'),
    check: 'disabled',
  }),
  'up-to-date': ({ currentVersion }) => ({
    pill: pill('update_pill_up_to_date', 'success'),
    detail: fillTemplate('update_up_to_date_detail', { version: currentVersion }),
    check: 'enabled',
  }),
  // The loose comparison matches null and undefined but not 0, so a download at 0 still shows its
  // percentage. Null is passed on, because it tells the section that the size is unknown.
  downloading: ({ progress }, version) => ({
    pill: pill('update_pill_downloading', 'warning'),
    detail:
      progress == null
        ? fillTemplate('update_downloading_detail', { version })
        : fillTemplate('update_downloading_percent_detail', { version, percent: progress }),
    progress,
    check: 'disabled',
  }),
  'needs-password': (_state, version) => ({
    pill: pill('update_pill_needs_password', 'warning'),
    detail: fillTemplate('update_needs_password_detail', { version }),
    action: { operation: 'allow', text: translator.__('update_allow_updates') },
    check: 'enabled',
  }),
  ready: ({ held, isRestarting }, version) => ({
    pill: pill('update_pill_ready', 'success'),
    detail: fillTemplate(held ? 'update_ready_held_detail' : 'update_ready_detail', { version }),
    action: {
      operation: 'restart',
      text: translator.__('update_restart_to_update'),
      isHeld: held,
      isBusy: isRestarting,
    },
    check: 'hidden',
  }),
  available: (_state, version) => ({
    pill: pill('update_pill_available', 'warning'),
    detail: fillTemplate('update_available_detail', { version }),
    action: { operation: 'download', text: translator.__('update_download_new_version') },
    check: 'enabled',
  }),
  paused: () => ({
    pill: pill('update_pill_paused', 'secondary'),
    detail: translator.__('update_paused_detail'),
    check: 'disabled',
  }),
  // An error without a stated cause is described as a server failure.
  error: ({ error }) => ({
    pill: pill(updateErrorPillKeys[error ?? 'server'], 'danger'),
    detail: translator.__(updateErrorDetailKeys[error ?? 'server']),
    action: { operation: 'check', text: translator.__('update_try_again') },
    check: 'hidden',
  }),
};

/**
 * Phases in which a new version is on offer. The state can hold an available version in other
 * phases too, such as up-to-date, and its notes are then not offered.
 */
const withNotes: readonly UpdatePhase[] = ['downloading', 'needs-password', 'ready', 'available'];

export function updateSectionView(state: UpdateState, now = Date.now()): UpdateSectionView {
  const { phase, policy, availableVersion, requiredVersion, lastCheckedAt } = state;
  const isAutomatic = policy === 'auto' || policy === 'download';
  // The policy goes before the phase: with the policy off, even the phase ready gives the off
  // view. The table holds functions, so only the chosen one runs.
  const viewOf = { managed: managedView, off: offView, auto: phaseViews[phase], download: phaseViews[phase] }[policy];
  // Under the managed policy, the time appears only while a version is required.
  const isCheckKnown = lastCheckedAt != null && (isAutomatic || (policy === 'managed' && requiredVersion != null));
  return {
    ...viewOf(state, availableVersion ?? ''),
    whatsInIt: isAutomatic && withNotes.includes(phase) ? availableVersion : null,
    lastChecked: isCheckKnown
      ? fillTemplate('update_last_checked', { when: whenText(describeWhen(lastCheckedAt, undefined, now)) })
      : null,
  };
}
