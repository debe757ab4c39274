/*
 * Draws the strip that suggests automatic translation. It keeps no state: its button and its close
 * control just call the two callbacks, so the parent must stop rendering the strip after either of
 * them.
 */
import { Languages } from 'lucide-react';
import { translator } from '../../../foundation/text/translator';
import { Strip } from '../../panel/strips/Strip';

interface AutoTranslateSuggestionProps {
  onTurnOn: () => void;
  onDismiss: () => void;
}

export function AutoTranslateSuggestion({ onTurnOn, onDismiss }: AutoTranslateSuggestionProps) {
  return (
    <Strip
      icon={Languages}
      look="raised"
      role="status"
      action={{ label: translator.__('auto_translate_suggest_turn_on'), onClick: onTurnOn }}
      onClose={onDismiss}
      closeLabel={translator.__('auto_translate_suggest_dismiss')}
    >
      {translator.__('auto_translate_suggest_notice')}
    </Strip>
  );
}
