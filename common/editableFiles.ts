/**
 * Extensions of drive files that the user can edit in other programs. Leaves out types that programs save under another
 * name, because the app wouldn't find the changes.
 */
const EDITABLE_EXTENSIONS: readonly string[] = [
  ...['.doc', '.docx', '.xls', '.xlsx', '.ppt', '.pptx', '.odt', '.ods', '.odp', '.pdf'],
  ...['.txt', '.csv', '.md', '.rtf', '.png', '.jpg', '.jpeg', '.gif', '.webp'],
];

/** Windows reserves these names for devices, whatever the extension. */
export const reservedDeviceName = /^(?:con|prn|aux|nul|com[1-9]|lpt[1-9])(?:\.|$)/i;

export function hasEditableExtension(name: string): boolean {
  const dot = name.lastIndexOf('.');
  return dot > 0 && EDITABLE_EXTENSIONS.includes(name.slice(dot).toLowerCase());
}

/** True when the extension is editable and the name isn't reserved by Windows. */
export const isEditableName = (name: string): boolean => hasEditableExtension(name) && !reservedDeviceName.test(name);

/** True for the file that office programs create beside a document while the document is open. */
export const isLockName = (name: string): boolean => name.startsWith('.~lock.') || name.startsWith('~$');
