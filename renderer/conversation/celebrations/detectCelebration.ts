import { desanitize } from '../../foundation/messageText/htmlEntities';
import { celebrationMatcher, normalizeCelebrationText, removeEmojiVariants } from './celebrationMatcher';

/** Returns the effect of the first emoji. Null when the text contains anything other than emoji with an effect. */
function effectOfEmoji(text: string): string | null {
  const { emoji, emojiKeys } = celebrationMatcher();
  let rest = removeEmojiVariants(text).replace(/\s/g, '');
  let effect: string | null = null;
  while (rest) {
    const key = emojiKeys.find((candidate) => rest.startsWith(candidate));
    if (!key) return null;
    effect ??= emoji.get(key) ?? null;
    rest = rest.slice(key.length);
  }
  return effect;
}

/** Returns the effect that the text of a message starts. Null when it starts none. */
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
