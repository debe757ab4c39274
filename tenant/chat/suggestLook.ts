/** Words of a name or topic, and the picture that goes with them. */
const pictures: readonly (readonly [RegExp, string])[] = [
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

export const lookEmoji = ['💬', ...pictures.map(([, emoji]) => emoji)];

/** A channel's picture, made up from what it is called. */
export function suggestLook(name: string, topic = ''): { emoji: string; color: string } {
  const words = `${name} ${topic}`.toLowerCase();
  const emoji = pictures.find(([pattern]) => pattern.test(words))?.[1] ?? '💬';
  return { emoji, color: colors[name.trim().length % colors.length] ?? 'teal' };
}
