import { translator } from '../../foundation/text/translator';
import { checkAskAiAttachment } from '../loaders/attachments';

interface ComposerFiles {
  /** Those that can go with the question. */
  taken: File[];
  /** Why the others can't go with the question; empty when all can. */
  error: string;
}

/** The company's limit of files, in a text with a place for it. */
export const withLimit = (key: string, most: number): string => translator.__(key).replace('{n}', String(most));

/** Chooses among files that were picked, dropped or pasted. */
export function addComposerFiles(
  files: readonly File[],
  { room, most, isStreaming }: { room: number; most: number; isStreaming: boolean },
): ComposerFiles {
  if (isStreaming) return { taken: [], error: translator.__('ask_ai_attachment_wait') };
  const errors: string[] = [];
  const fitting = files.filter((file) => {
    const refusal = checkAskAiAttachment(file);
    if (refusal) errors.push(translator.__(refusal).replace('{name}', () => file.name));
    return !refusal;
  });
  if (fitting.length > room) errors.push(withLimit('ask_ai_attachment_limit', most));
  return { taken: fitting.slice(0, Math.max(0, room)), error: errors.join(' ') };
}
