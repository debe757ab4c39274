/** People or conversations that a text fits, those first whose name has a word that begins so: Enter takes whoever stands first. */
export function calledSoFirst<Found extends { name: string }>(found: readonly Found[], typed: string): Found[] {
  const text = typed.trim().toLowerCase();
  const isCalled = ({ name }: Found) => ` ${name}`.toLowerCase().includes(` ${text}`);
  return [...found.filter(isCalled), ...found.filter((each) => !isCalled(each))];
}
