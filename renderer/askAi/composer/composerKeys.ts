import { isComposing } from '../../foundation/controls/isComposing';
/** The state of the question field when a key is pressed. */
export interface ComposerKeyContext {
  areAgentsShown: boolean;
  isSuggestionOffered: boolean;
  canCancelEdit: boolean;
  /**
   * True when the up arrow key opens the last question for editing. This is only possible while the question field is
   * empty.
   */
  canEditLast: boolean;
}

export type ComposerKeyAction =
  | 'nextAgent'
  | 'previousAgent'
  | 'pickAgent'
  | 'hideAgents'
  | 'useSuggestion'
  | 'dismissSuggestion'
  | 'cancelEdit'
  | 'editLast'
  | 'send'
  /**
   * The key press belongs to an input method, for example for Japanese. Enter then confirms a word and must not send
   * the question.
   */
  | 'composing';

type Key = Pick<
  KeyboardEvent,
  'key' | 'shiftKey' | 'altKey' | 'ctrlKey' | 'metaKey' | 'repeat' | 'isComposing' | 'keyCode'
>;

const agentKeys: Record<string, ComposerKeyAction> = {
  ArrowDown: 'nextAgent',
  ArrowUp: 'previousAgent',
  Tab: 'pickAgent',
  Enter: 'pickAgent',
  Escape: 'hideAgents',
};

/** Returns the action for a key in the question field. Null leaves the key to the browser. */
export function composerKeyAction(event: Key, place: ComposerKeyContext): ComposerKeyAction | null {
  const { key, shiftKey, altKey, ctrlKey, metaKey, repeat } = event;
  if (isComposing(event)) return 'composing';
  const ofAgents = place.areAgentsShown ? agentKeys[key] : undefined;
  if (ofAgents && !(ofAgents === 'pickAgent' && shiftKey)) return ofAgents;
  const isPlain = !shiftKey && !altKey && !ctrlKey && !metaKey && !repeat;
  if (place.isSuggestionOffered && isPlain && key === 'Tab') return 'useSuggestion';
  if (place.isSuggestionOffered && isPlain && key === 'Escape') return 'dismissSuggestion';
  if (place.canCancelEdit && key === 'Escape') return 'cancelEdit';
  if (place.canEditLast && isPlain && key === 'ArrowUp') return 'editLast';
  return key === 'Enter' && !shiftKey ? 'send' : null;
}
