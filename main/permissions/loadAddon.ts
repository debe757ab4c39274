export function loadAddon(): unknown {
  return null;
}
