import { fillTemplate } from '../../renderer/foundation/text/fillTemplate';
import { translator } from '../../renderer/foundation/text/translator';

export type SavePhase = 'copying' | 'reencoding';

/** What a save is doing, and how long it takes; 0 seconds when that can't be told. */
export function savingText(phase: SavePhase, keptSeconds: number): string {
  if (phase === 'copying') return translator.__('clips_editor_saving');
  if (keptSeconds <= 0) return translator.__('clips_editor_saving_reencode');
  return fillTemplate('clips_editor_saving_reencode_about', { seconds: Math.ceil(keptSeconds) });
}
