/*
 * Converts untyped server data into the conversations, prompts, remembered facts and links of the
 * assistant. Each record converter returns null when a field that the record can't do without is
 * missing, and otherwise replaces unreadable optional fields with null or a default, or leaves
 * them out. The links differ: their converter returns an object for any input, and every link in
 * it has to pass the path check on its own.
 */
import { filledTextOrNull as filledText, isPayload } from '../../server/chatAdapters/valueRules';
import type { AskAiLinks, AskAiMemoryFact, AskAiPrompt, AskAiThread } from './askAiRecords';
import { omitNullish } from './omitNullish';
import { isAppPath, safeAnswerLink } from './safeAnswerLink';

/**
 * Numeric text doesn't count. With an ID of "5", a prompt or a fact is rejected, and a message
 * count of "5" becomes 0.
 */
const isNumber = (value: unknown): value is number => typeof value === 'number';

export function toAskAiThread(value: unknown): AskAiThread | null {
  // This is false for a value that isn't a payload, and null for an ID without text. The next line
  // rejects both.
  const id = isPayload(value) && filledText(value.id);
  if (!isPayload(value) || !id) return null;
  return {
    id,
    title: filledText(value.title),
    active: value.active === true || value.status === 'active',
    messageCount: isNumber(value.message_count) ? value.message_count : 0,
    updatedAt: filledText(value.updated_at),
    ...omitNullish({
      pinned: typeof value.pinned === 'boolean' ? value.pinned : null,
      status: filledText(value.status),
      lastMessageAt: filledText(value.last_message_at),
    }),
  };
}

export function toAskAiPrompt(value: unknown): AskAiPrompt | null {
  if (!isPayload(value) || !isNumber(value.id)) return null;
  const name = filledText(value.name);
  const promptContent = filledText(value.prompt_content);
  // A prompt needs both a name and content. A missing description only becomes an empty string,
  // and a source other than "tenant" counts as "system".
  if (!name || !promptContent) return null;
  return {
    id: value.id,
    slug: filledText(value.slug),
    name,
    description: filledText(value.description) ?? '',
    agentSlug: filledText(value.agent_slug),
    category: filledText(value.category),
    promptContent,
    source: value.source === 'tenant' ? 'tenant' : 'system',
    featured: value.featured === true,
  };
}

export function toAskAiMemoryFact(value: unknown): AskAiMemoryFact | null {
  const content = isPayload(value) && filledText(value.content);
  if (!isPayload(value) || !isNumber(value.id) || !content) return null;
  return {
    id: value.id,
    content,
    factType: filledText(value.fact_type),
    category: filledText(value.category),
    confidence: isNumber(value.confidence) ? value.confidence : null,
    rememberedAt: filledText(value.remembered_at),
    lastReferencedAt: filledText(value.last_referenced_at),
  };
}

/**
 * Returns the value if it is a path, for example "/memory". Anything else could lead to another website when it is
 * added to the company's domain.
 */
function pathOf(value: unknown): string | null {
  const link = safeAnswerLink(value);
  return link && isAppPath(link) ? link : null;
}

export function toAskAiLinks(value: unknown): AskAiLinks {
  // Unreadable input is treated as an empty object, so that callers get an object of the same
  // shape instead of null.
  const links = isPayload(value) ? value : {};
  return {
    dashboard: pathOf(links.dashboard),
    chat: pathOf(links.chat),
    history: pathOf(links.history),
    memory: pathOf(links.memory),
    promptLibrary: pathOf(links.prompt_library),
    journeys: pathOf(links.journeys),
    admin: pathOf(links.admin),
  };
}
