import { isComposing } from '../../foundation/controls/isComposing';
/** The state of the question box when a key is pressed. */
export interface ComposerKeyPlace {
  areAgentsShown: boolean;
  isSuggestionOffered: boolean;
  canCancelEdit: boolean;
  /** The box is empty, and there is a question before it. */
  canEditLast: boolean;
}

export type ComposerKeyMeaning =
  | 'nextAgent'
  | 'previousAgent'
  | 'pickAgent'
  | 'hideAgents'
  | 'useSuggestion'
  | 'dismissSuggestion'
  | 'cancelEdit'
  | 'editLast'
  | 'send'
  /** The input method takes the key; nobody else may. */
  | 'composing';

type Key = Pick<
  KeyboardEvent,
  'key' | 'shiftKey' | 'altKey' | 'ctrlKey' | 'metaKey' | 'repeat' | 'isComposing' | 'keyCode'
>;

const agentKeys: Record<string, ComposerKeyMeaning> = {
  ArrowDown: 'nextAgent',
  ArrowUp: 'previousAgent',
  Tab: 'pickAgent',
  Enter: 'pickAgent',
  Escape: 'hideAgents',
};

/** What a key does in the question box; null leaves it to the box. */
export function composerKeyMeaning(event: Key, place: ComposerKeyPlace): ComposerKeyMeaning | null {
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
