/*
 * Turns the update status into the texts and the button for an update that is required.
 * `updateBannerDecision` picks the stage, and one of two functions then picks the translation
 * keys: a blocking stage comes with an action, a notice has only text. The selector built on this
 * is shared by the check for blocking, so both follow the same decision.
 */
import { createSelector } from '@reduxjs/toolkit';
import { type UpdateState, updateBannerDecision } from '../../common/updateState';
import { fillTemplate } from '../foundation/text/fillTemplate';
import { translator } from '../foundation/text/translator';
import { selectUpdateStatus } from './updateSelectors';

interface RequiredUpdateView {
  stage: 'notice' | 'block';
  title: string;
  detail: string;
  /**
   * Null in the 'notice' stage, in which there is nothing for the user to press.
   */
  action: { kind: 'restart' | 'allow' | 'download'; label: string } | null;
}

/**
 * The last two entries belong together: an action is built only if both its kind and its label are
 * given.
 */
type Choice = [detailKey: string, kind?: 'restart' | 'allow' | 'download', labelKey?: string];

/**
 * The order matters. A missing password comes first, so with the policy 'download' and the phase
 * 'needs-password' the user is asked to allow updates, not to download. Whatever remains is
 * treated as ready to restart.
 */
function blockChoice({ phase, policy }: UpdateState): Choice {
  if (phase === 'needs-password') return ['update_required_allow_detail', 'allow', 'update_allow_updates'];
  if (policy === 'download') return ['update_required_download_detail', 'download', 'update_download_new_version'];
  return ['update_required_ready_detail', 'restart', 'update_restart_to_update'];
}

/**
 * The policy 'managed' wins over each phase, so a managed update that is downloading still gets
 * the managed text. Phases not named here get the pending text.
 */
function noticeChoice({ phase, policy }: UpdateState): Choice {
  if (policy === 'managed') return ['update_required_managed_detail'];
  if (phase === 'ready') return ['update_required_held_detail'];
  if (phase === 'downloading') return ['update_required_downloading_detail'];
  return [phase === 'error' ? 'update_required_error_detail' : 'update_required_pending_detail'];
}

/** Returns the texts for an update that the servers require. Null when no update is required. */
export function requiredUpdateView(state: UpdateState | null): RequiredUpdateView | null {
  const stage = state ? updateBannerDecision(state) : 'none';
  if (!state || stage === 'none') return null;
  const [detailKey, kind, labelKey] = stage === 'block' ? blockChoice(state) : noticeChoice(state);
  return {
    stage,
    title: translator.__('update_required_title'),
    detail: fillTemplate(detailKey, { version: state.availableVersion ?? state.requiredVersion ?? '' }),
    action: kind && labelKey ? { kind, label: translator.__(labelKey) } : null,
  };
}

/**
 * Keeps its result until the status in the store changes, so components get the same object and
 * don't render again needlessly.
 */
export const selectRequiredUpdate = createSelector(selectUpdateStatus, requiredUpdateView);
export const selectIsUpdateBlocking = (state: Parameters<typeof selectRequiredUpdate>[0]) =>
  selectRequiredUpdate(state)?.stage === 'block';
