import { memoryOf, remember } from './library';
import type { Answerer } from './planAnswer';

/** Lets the assistant remember a fact, or list the facts that it knows about the user. */
export const rememberFact: Answerer = ({ company, person, text }) => {
  const fact = /^\s*(?:please\s+)?remember\s+(?:that\s+)?(.+)/is.exec(text)?.[1]?.trim();
  if (fact) {
    remember(company, person, fact);
    return { text: 'I’ll remember that. You can have me forget it under **Memory**.' };
  }
  if (!/\bwhat do you (?:remember|know) about me\b/i.test(text)) return null;
  const known = memoryOf(company, person).map(({ content }) => `- ${content}`);
  return {
    text: known.length > 0 ? `This is what I remember:\n\n${known.join('\n')}` : 'I remember nothing about you.',
  };
};
