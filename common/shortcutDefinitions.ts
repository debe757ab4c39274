/** Accelerator texts by shortcut id. */
export function defaultShortcutBindings(_platform?: NodeJS.Platform): Record<string, string> {
  return {};
}
