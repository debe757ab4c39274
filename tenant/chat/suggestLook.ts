/**
 * Derives an emoji and a color from a name and topic, so the same texts give the same look.
 */
const emojiRules: readonly (readonly [RegExp, string])[] = [
  [/launch|start|release/, '🚀'],
  [/party|celebrat|birthday/, '🎉'],
  [/design|brand|art/, '🎨'],
  [/store|shop|retail/, '🏬'],
  [/team|people|crew/, '👥'],
  [/plan|road ?map|travel/, '🧭'],
  [/order|stock|ware/, '📦'],
  [/green|garden|sustain/, '🌱'],
  [/repair|fix|tool/, '🔧'],
];
const colors = ['teal', 'blue', 'amber', 'purple', 'green', 'pink'];

export const lookEmoji = ['💬', ...emojiRules.map(([, emoji]) => emoji)];

export function suggestLook(name: string, topic = ''): { emoji: string; color: string } {
  const words = `${name} ${topic}`.toLowerCase();
  // The first matching rule wins, even inside words: "Workshop party" gives 🎉, not 🏬.
  const emoji = emojiRules.find(([pattern]) => pattern.test(words))?.[1] ?? '💬';
  // Seven characters give 7 % 6 = 1, so blue.
  return { emoji, color: colors[name.trim().length % colors.length] ?? 'teal' };
}
