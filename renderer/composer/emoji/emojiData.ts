import type { EmojiMartData } from '@emoji-mart/data';
import { log } from '../../foundation/log/log';

interface EmojiCatalogue {
  data: EmojiMartData;
  /** Other names of each emoji, keyed by its ID. */
  aliasesById: Map<string, string[]>;
}

let loading: Promise<void> | undefined;
let catalogue: EmojiCatalogue | undefined;

async function load(): Promise<void> {
  try {
    const { default: data } = await import('@emoji-mart/data');
    const aliasesById = new Map<string, string[]>();
    for (const [alias, id] of Object.entries((data as EmojiMartData).aliases)) {
      aliasesById.set(id, [...(aliasesById.get(id) ?? []), alias]);
    }
    catalogue = { data: data as EmojiMartData, aliasesById };
  } catch (failure) {
    loading = undefined;
    log.error('[RichTextInput emoji]', failure);
  }
}

/**
 * Loads the emoji data. It is larger than the code of the input, so it is loaded only when an input gets keyboard focus
 * or the emoji picker opens.
 */
export function loadEmojiData(): Promise<void> {
  loading ??= load();
  return loading;
}

/** Undefined until the emoji data is loaded. */
export const emojiCatalogue = (): EmojiCatalogue | undefined => catalogue;
