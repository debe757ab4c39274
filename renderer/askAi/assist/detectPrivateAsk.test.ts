/*
 * Checks which drafts detectPrivateAsk takes as a request to the assistant, and which verb and
 * question it extracts. Each row holds a draft and the expected result.
 */
import { expect, test } from 'vitest';
import { detectPrivateAsk } from './detectPrivateAsk';

/**
 * The 9 matches the assistant ID passed in the test, while Ben's 4 stands for another person.
 */
const ai = '@[Ask AI](mention:9)';

// Rows with undefined expect no match, such as "aim", which merely begins with "ai".
test.each([
  ['hey ai, catch me up', 'catch_up', 'catch me up'],
  ['  /AI summarize this', 'summarize', 'summarize this'],
  [`${ai} what did  we miss?`, 'catch_up', 'what did we miss?'],
  [`Could you ${ai} give a tl; dr`, 'summarize', 'Could you give a tl; dr'],
  [`${ai} fill @[Ben](mention:4) in`, undefined, undefined],
  ['hey aim, catch me up', undefined, undefined],
  ['/ai recapitulation', undefined, undefined],
  ['@[Ben](mention:4) can you summarize?', undefined, undefined],
  [ai, undefined, undefined],
])('recognises what the draft "%s" asks the assistant to do: %s', (draft, verb, question) => {
  // A null result becomes {}, so both kinds of row share one assertion.
  expect(detectPrivateAsk(draft, 9) ?? {}).toEqual(verb ? { verb, question } : {});
});
