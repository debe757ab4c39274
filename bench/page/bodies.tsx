/*
 * Measures how long React takes to draw a batch of message bodies, against the time the browser
 * takes to lay out the same markup when it is set as a string. A measurement mounts an empty list
 * in a new root, pushes the messages in through the setter that the list component leaves in
 * `show`, and keeps the resulting HTML. The floor then reuses that HTML, so it depends on an
 * earlier measurement of the same comparison. Both comparisons share one round counter, so their
 * texts never repeat.
 */
import { MantineProvider } from '@mantine/core';
import { useState } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { Provider } from 'react-redux';
import { MessageBody } from '../../renderer/conversation/body/MessageBody';
import { preloadMarkdown } from '../../renderer/conversation/body/markdown/markdownLibrary';
import { classifyMessageText, messagePatternsOf } from '../../renderer/foundation/messageText/messageClassifier';
import { store } from '../../renderer/foundation/store/store';
import type { Message } from '../../renderer/server/chatAdapters/records';
import { messagePayload } from '../../renderer/server/chatAdapters/testRecords';
import { toMessage } from '../../renderer/server/chatAdapters/toMessage';
import type { Comparison } from '../compare';

const MESSAGES = 50;
const domain = 'acme.example.com';
const openUrl = () => {};

/** Typical messages: most are plain, some have a mention or a link, and few are formatted. */
const texts = [
  'Sounds good, thanks!',
  'Could you have a look at the report before we meet? The numbers of the last quarter seem to be off by a bit.',
  'ok',
  'The release went out without errors.\nEverything is green, and nobody has complained so far 🎉',
  '@[Ann Lee](mention:5) are you around?',
  'See https://example.com/reports/2024?view=all&amp;page=2 for the details.',
  'I am on it. It will take me until the afternoon, since the tests have to run first.',
  'Please read this **before Friday**, it matters.',
  'Yes, let us talk tomorrow at 3pm.',
  'That is what I thought as well, but then the customer came back and wanted to have it the other way round.',
];
const formatted = [
  'What is left:\n- the texts\n- the pictures\n- the last tests',
  'Run this:\n```\nnpm install\nnpm test\n```\nand tell me what it says.',
];

/** Each text is different, because the client caches rendered texts. */
function makeMessages(round: number, isPlain: boolean): Message[] {
  return Array.from({ length: MESSAGES }, (_, id) => {
    // With formatted texts, the ids 0, 20 and 40 get one: 0 / 20 = 0 picks the list, 1 the code
    // block, and 2 % 2 = 0 the list again. The other 47 go through the ten typical texts by the
    // last digit of their id.
    const text = !isPlain && id % 20 === 0 ? formatted[(id / 20) % 2] : texts[id % texts.length];
    return toMessage(messagePayload({ id: id + 1, body: `${text} ${round}/${id}` })) as Message;
  });
}

const Body = ({ message }: { message: Message }) => (
  <MessageBody
    {...classifyMessageText(message.message, messagePatternsOf(domain))}
    message={message}
    mentionTagsObj={message.mentionTags}
    domain={domain}
    openUrl={openUrl}
  />
);

/**
 * Assigned while `Chat` renders, so it can't be called before the first render of a root. A new
 * root replaces it with its own setter.
 */
let show: (messages: readonly Message[]) => void;

function Chat() {
  const [messages, setMessages] = useState<readonly Message[]>([]);
  show = setMessages;
  return messages.map((message) => <Body key={message.id} message={message} />);
}

/**
 * Calls `fill`, which adds content to the box. Returns the milliseconds until the browser has finished the new layout.
 */
function timeIn(box: HTMLElement, fill: () => void): number {
  const start = performance.now();
  fill();
  // Reading the height forces the browser to compute styles and layout now. Without it, that work
  // would still be pending when the clock stops.
  void box.offsetHeight;
  return performance.now() - start;
}

let round = 0;

function drawing(name: string, isPlain: boolean): Comparison {
  let html = '';
  return {
    name: `${MESSAGES} message bodies, ${name}`,
    unit: 'ms',
    floorName: 'as ready HTML',
    async measure() {
      // Awaited before the clock starts, so that loading the library isn't counted.
      await preloadMarkdown();
      const box = document.body.appendChild(document.createElement('main'));
      const root = createRoot(box);
      const page = (
        <Provider store={store}>
          <MantineProvider>
            <Chat />
          </MantineProvider>
        </Provider>
      );
      // Mounts the providers and the empty list ahead of the timed part, which then covers only
      // the messages.
      flushSync(() => root.render(page));
      round += 1;
      const messages = makeMessages(round, isPlain);
      // `flushSync` makes React commit the new messages before it returns. Otherwise the update
      // could still be queued when the layout is read.
      const time = timeIn(box, () => flushSync(() => show(messages)));
      // Read after the clock has stopped, because serializing takes time, and before the unmount,
      // which empties the box.
      html = box.innerHTML;
      root.unmount();
      box.remove();
      return time;
    },
    measureFloor() {
      const box = document.body.appendChild(document.createElement('main'));
      const time = timeIn(box, () => {
        box.innerHTML = html;
      });
      box.remove();
      return time;
    },
  };
}

export const bodies = () => [drawing('plain', true), drawing('some formatted', false)];
