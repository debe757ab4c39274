import { fillTemplate } from '../../renderer/foundation/text/fillTemplate';
import { translator } from '../../renderer/foundation/text/translator';

export type SavePhase = 'copying' | 'reencoding';

/**
 * Returns the status text while a video is being saved. Re-encoding takes about as long as the edited video, so
 * `keptSeconds` is shown as an estimate.
 */
export function savingText(phase: SavePhase, keptSeconds: number): string {
  if (phase === 'copying') return translator.__('clips_editor_saving');
  if (keptSeconds <= 0) return translator.__('clips_editor_saving_reencode');
  return fillTemplate('clips_editor_saving_reencode_about', { seconds: Math.ceil(keptSeconds) });
}
