import { COMPOSER_ASSIST_MODES, type ComposerAssistMode } from '../../server/apiSchemas/askAi';
import type { AskAiState } from '../state/askAiState';

const ASSIST_BASE_MODES: readonly ComposerAssistMode[] = ['rewrite', 'shorten', 'professional', 'friendly'];
/** The kinds of writing help in menu order. Used when the server supports "clarify", which replaces "rewrite". */
const ASSIST_CLARIFY_MODES: readonly ComposerAssistMode[] = [
  'clarify',
  'proofread',
  'format',
  'shorten',
  'professional',
  'friendly',
];

/** Returns the available kinds of writing help in menu order. */
export function offeredAssistModes({
  composerAssistEnabled,
  composerCapabilities,
}: Pick<AskAiState, 'composerAssistEnabled' | 'composerCapabilities'>): ComposerAssistMode[] {
  if (!composerAssistEnabled) return [];
  const known: readonly string[] = COMPOSER_ASSIST_MODES;
  const modes: readonly string[] = composerCapabilities?.modes ?? ASSIST_BASE_MODES;
  const order = modes.includes('clarify') ? ASSIST_CLARIFY_MODES : ASSIST_BASE_MODES;
  return order.filter((mode) => modes.includes(mode) && known.includes(mode));
}
