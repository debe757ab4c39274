import type { RootState } from '../../../foundation/store/store';
import type { AiNotepadState } from '../../state/aiNotepadState';
import type { TemplateShape } from '../../state/settingsState';

export interface TemplateChoice {
  shape: TemplateShape;
  source: 'pick' | 'remembered' | 'default' | 'auto';
  /** True when the user can let the server choose the template, because none is stored for the event. */
  autoAllowed: boolean;
  templates: Array<{ id: number; name: string }>;
}

export function pickTemplateShapeForEvent(
  { noteTemplates, upcoming, preferences }: Pick<AiNotepadState, 'noteTemplates' | 'upcoming' | 'preferences'>,
  calendarEventId: string,
): TemplateChoice {
  const templates = noteTemplates.fetchedAt === null ? [] : noteTemplates.items.map(({ id, name }) => ({ id, name }));
  const known = (value: unknown) => templates.find(({ id }) => id === value)?.id;
  const remembered = known(upcoming.rememberedShapes[calendarEventId]);
  const autoAllowed = remembered === undefined;
  const choice = (shape: TemplateShape, source: TemplateChoice['source']) => ({
    shape,
    source,
    autoAllowed,
    templates,
  });

  const pick = upcoming.shapePicks[calendarEventId];
  if (pick === 'auto' && autoAllowed) return choice('auto', 'pick');
  const picked = known(pick);
  if (picked !== undefined) return choice(picked, 'pick');
  if (remembered !== undefined) return choice(remembered, 'remembered');
  const fallback = known(Number(preferences ? preferences.default_template_id : noteTemplates.defaultTemplateId));
  return fallback ? choice(fallback, 'default') : choice('auto', 'auto');
}

/** Returns the ID of the template for the notes. Null lets the server choose one. */
export function templateIdForEvent(notepad: AiNotepadState, eventId: string | null | undefined): number | null {
  const { shape } = eventId ? pickTemplateShapeForEvent(notepad, eventId) : { shape: null };
  return typeof shape === 'number' ? shape : null;
}

export const selectCaptureTemplateId = ({ aiNotepad }: RootState): number | null =>
  templateIdForEvent(aiNotepad, aiNotepad.captureContext?.calendarEventId);
