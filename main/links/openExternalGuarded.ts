export async function openExternalGuarded(
  _address: string,
  _opener?: (address: string) => Promise<unknown>,
): Promise<boolean> {
  return false;
}
