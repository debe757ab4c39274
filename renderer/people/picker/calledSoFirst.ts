/** Whether one of the words of a name begins as typed. */
const isCalled = (name: string, text: string) => ` ${name}`.toLowerCase().includes(` ${text}`);

/** People whom a text fits, those first whose name begins so: Enter takes whoever stands first. */
export function calledSoFirst<Found extends { name: string }>(people: readonly Found[], typed: string): Found[] {
  const text = typed.trim().toLowerCase();
  return [...people].sort((one, other) => Number(isCalled(other.name, text)) - Number(isCalled(one.name, text)));
}
