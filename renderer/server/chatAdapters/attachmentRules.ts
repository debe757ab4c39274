import type { AttachmentRules } from './records';
import { isPayload, textOrEmpty } from './valueRules';

const UNSUPPORTED = "%{ext} files aren't supported in chat.";

/** Reads which files users may send. Null when all files are allowed. */
export function toAttachmentRules(value: unknown): AttachmentRules | null {
  if (!isPayload(value)) return null;
  const allowed = Array.isArray(value.allowed_extensions) ? value.allowed_extensions : [];
  const refused = isPayload(value.refused_extensions) ? Object.entries(value.refused_extensions) : [];
  const rules = {
    allowedExtensions: allowed.filter((entry) => typeof entry === 'string').map((entry) => entry.toLowerCase()),
    refusedExtensions: Object.fromEntries(
      refused.flatMap(([extension, text]) =>
        text && typeof text === 'string' ? [[extension.toLowerCase(), text]] : [],
      ),
    ),
    unsupportedExtensionMessage: textOrEmpty(value.unsupported_extension_message),
  };
  return rules.allowedExtensions.length > 0 || Object.keys(rules.refusedExtensions).length > 0 ? rules : null;
}

/** Returns the extension in lower case, with its dot. For a name such as ".env", returns the whole name. */
export function fileExtensionOf(name = ''): string {
  const file = name.slice(Math.max(name.lastIndexOf('/'), name.lastIndexOf('\\')) + 1);
  const dot = file.lastIndexOf('.');
  return dot < 0 ? '' : file.slice(dot).toLowerCase();
}

/** Returns why a file may not be sent. Null when it may. */
export function refusalForFile(name: string, rules: AttachmentRules | null | undefined): string | null {
  const extension = fileExtensionOf(name);
  if (!extension || !rules) return null;
  const refusal = rules.refusedExtensions[extension];
  if (refusal) return refusal;
  if (rules.allowedExtensions.length === 0 || rules.allowedExtensions.includes(extension)) return null;
  return rules.unsupportedExtensionMessage || UNSUPPORTED.replace('%{ext}', () => extension);
}
