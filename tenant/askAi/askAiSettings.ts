/*
 * Builds the settings object that tells a client what the assistant offers to this person. Most
 * values are fixed. The rest depend on the company's seed, on whether the peer package for voice
 * is present, on the person's admin role and on their current conversation. Nothing is cached
 * here, so each call reflects the state at that moment.
 */
import type { Company } from '../company/Company';
import type { Person } from '../company/records';
import { assistanceOf } from './assistance';
import { hasPeerPackage } from './voice/peerPackage';

/** Settings of the assistant. Features that the mock server doesn't simulate are turned off. */
export function askAiSettings(company: Company, person: Person) {
  // The first call for a person also creates their seeded conversations. `current` stays null
  // until a conversation is opened or started, and `current_conversation` is then null too.
  const { current } = assistanceOf(company, person);
  return {
    settings: {
      ask_ai_enabled: company.seed.apps.ask_ai === true,
      voice_mode_enabled: hasPeerPackage(),
      clear_conversation_enabled: true,
      saved_answers_enabled: true,
      save_answers_enabled: true,
      create_support_ticket_enabled: true,
    },
    flags: {
      ask_ai_retrieval_enabled: true,
      ask_ai_chat_agent_enabled: true,
      ask_ai_summaries_enabled: true,
      ask_ai_unread_digest_enabled: true,
      ask_ai_composer_assist_enabled: true,
      ask_ai_smart_replies_enabled: true,
    },
    composer_assist: {
      modes: ['rewrite', 'clarify', 'proofread', 'format', 'professional', 'friendly', 'shorten'],
      formats: ['chat_body'],
      context_scopes: ['room', 'thread'],
    },
    smart_replies: { context_scopes: ['room', 'thread'] },
    current_conversation: current && { id: current.id, message_count: current.turns.length },
    links: {
      dashboard: '/apps/ask_ai',
      chat: '/apps/ask_ai/chat',
      history: '/apps/ask_ai/history',
      memory: '/apps/ask_ai/memory',
      prompt_library: '/apps/ask_ai/prompts',
      journeys: null,
      admin: person.admin ? '/admin/ask_ai' : null,
    },
  };
}
