import { desanitize } from '../../foundation/messageText/htmlEntities';
import { celebrationMatcher, normalizeCelebrationText, plainCelebrationEmoji } from './celebrationMatcher';

/** The effect of the first emoji, when the text holds nothing but emoji of the table. */
function effectOfEmoji(text: string): string | null {
  const { emoji, emojiKeys } = celebrationMatcher();
  let rest = plainCelebrationEmoji(text).replace(/\s/g, '');
  let effect: string | null = null;
  while (rest) {
    const key = emojiKeys.find((candidate) => rest.startsWith(candidate));
    if (!key) return null;
    effect ??= emoji.get(key) ?? null;
    rest = rest.slice(key.length);
  }
  return effect;
}

/** How a message is celebrated, by its stored text; null for most. */
export function detectCelebration(stored: string | null | undefined): string | null {
  if (!stored) return null;
  const text = desanitize(stored);
  const effect = effectOfEmoji(text);
  if (effect) return effect;
  const { phrases, ordinals, expression } = celebrationMatcher();
  const [found] = normalizeCelebrationText(text).match(expression) ?? [];
  if (!found) return null;
  return phrases.get(found) ?? ordinals.find(({ whole }) => whole.test(found))?.effect ?? null;
}
