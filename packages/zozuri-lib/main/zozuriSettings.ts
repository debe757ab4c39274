/*
 * Reads and writes the settings file and decides which prompt template is the default. A chosen
 * template is first stored as pending and replaces the default when `applyPendingOnCleanOpen`
 * runs. The functions for templates return new settings and leave saving to the caller, who also
 * tells them through `isKnown` which templates exist.
 */
import { readFileSync } from 'node:fs';
import { replaceFileSync } from '../../../common/host/replaceFile';
import { isPlainObject } from '../../../common/isRecord';

export const DEFAULT_PROMPT_TEMPLATE_ID = 'enhanced-notes';

interface ZozuriSettings {
  defaultPromptTemplateId: string;
  /** The template that the user has chosen last. It becomes the default when the next empty note is opened. */
  pendingPromptTemplateId: string | null;
  preferredMicDeviceId: string | null;
}

type IsKnown = (templateId: string) => boolean;

/**
 * Returns the trimmed text, or null for a blank text and for other types.
 */
const textOf = (value: unknown) => (typeof value === 'string' && value.trim()) || null;

function readRecord(path: string): Record<string, unknown> {
  try {
    const record: unknown = JSON.parse(readFileSync(path, 'utf8'));
    return isPlainObject(record) ? record : {};
  } catch {
    return {};
  }
}

/** Reads the settings. If the file or a value is missing or damaged, uses the default. */
export function readZozuriSettings(path: string): ZozuriSettings {
  const { defaultPromptTemplateId, pendingPromptTemplateId, preferredMicDeviceId } = readRecord(path);
  // The pending template is converted to text first, so a stored number 7 is read as "7", while
  // the other two values must be strings.
  return {
    defaultPromptTemplateId: textOf(defaultPromptTemplateId) ?? DEFAULT_PROMPT_TEMPLATE_ID,
    pendingPromptTemplateId: textOf(String(pendingPromptTemplateId ?? '')),
    preferredMicDeviceId: textOf(preferredMicDeviceId),
  };
}

/** Saves the settings. Throws when the file can't be written. */
export const writeZozuriSettings = (path: string, settings: ZozuriSettings): void =>
  replaceFileSync(path, JSON.stringify(settings, null, 2));

/**
 * A pending template that is no longer known is discarded and the default stays. `changed` is true
 * even then, because the pending value was cleared and the settings differ from the stored ones.
 */
export function applyPendingOnCleanOpen(
  settings: ZozuriSettings,
  isKnown: IsKnown,
): { changed: boolean; settings: ZozuriSettings } {
  const pending = settings.pendingPromptTemplateId;
  if (!pending) return { changed: false, settings: { ...settings } };
  const defaultPromptTemplateId = isKnown(pending) ? pending : settings.defaultPromptTemplateId;
  return { changed: true, settings: { ...settings, defaultPromptTemplateId, pendingPromptTemplateId: null } };
}

export function setPendingTemplate(
  settings: ZozuriSettings,
  templateId: unknown,
  isKnown: IsKnown,
): { ok: true; settings: ZozuriSettings } | { ok: false } {
  if (typeof templateId !== 'string' || !templateId || !isKnown(templateId)) return { ok: false };
  return { ok: true, settings: { ...settings, pendingPromptTemplateId: templateId } };
}

/**
 * Falls back to the built-in template when the stored one is unknown. The fallback itself isn't
 * checked with `isKnown`.
 */
export function getDefaultTemplateIdForPayload({ defaultPromptTemplateId }: ZozuriSettings, isKnown: IsKnown): string {
  return defaultPromptTemplateId && isKnown(defaultPromptTemplateId)
    ? defaultPromptTemplateId
    : DEFAULT_PROMPT_TEMPLATE_ID;
}
