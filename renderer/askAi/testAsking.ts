import { vi } from 'vitest';
import { assistanceOf } from '../../tenant/askAi/assistance';
import type { Turn } from '../../tenant/askAi/conversation';
import type { Person } from '../../tenant/company/records';
import { randomFrom } from '../../tenant/testing/randomFrom';
import { store } from '../foundation/store/store';
import { hydrateAskAi } from './loaders/hydrateAskAi';
import { resumeAskAiThreadAsync } from './loaders/threadLoaders';
import { resolveAskAiConfirmationAsync } from './panel/actions/resolveAskAiConfirmationAsync';
import { submitAskAiFormAsync } from './panel/actions/submitAskAiFormAsync';
import { retryAskAiTurnAsync, startNewAskAiChatAsync } from './panel/conversationThunks';
import type { AskAiMessageRecord } from './records/askAiRecords';
import { openAskAiPage } from './testAskAi';
import { cancelAskAiStreamAsync } from './turn/cancelAskAiStreamAsync';
import { sendAskAiQuestionAsync } from './turn/sendAskAiQuestionAsync';

const STEPS = 60;
const people = ['Ann', 'Ben'];
const askAi = () => store.getState().askAi;

/**
 * Returns the displayed answers that don't exist in this conversation on the server. A displayed answer can be
 * incomplete, so it only has to match the beginning of the server's answer.
 */
function strangersAmong(shown: readonly AskAiMessageRecord[], turns: readonly Turn[]): AskAiMessageRecord[] {
  const answers = turns.filter(({ role }) => role === 'assistant');
  const strangers: AskAiMessageRecord[] = [];
  for (const message of shown) {
    const { role, content, partial, confirmation } = message;
    // The server sends this text for an action that was already confirmed or cancelled, but doesn't add it to the
    // conversation. The text therefore can't be found there.
    if (role === 'user' || partial || content.startsWith('This has been answered already')) continue;
    const id = confirmation?.confirmationId ?? '';
    const place = answers.findIndex(
      ({ text, metadata }) => text.startsWith(content) && JSON.stringify(metadata).includes(id),
    );
    if (place < 0) strangers.push(message);
    else answers.splice(place, 1);
  }
  return strangers;
}

/**
 * Simulates two users who take turns on one device and use the assistant in random ways, with network failures. Returns
 * the errors, for example an answer in the wrong conversation. Needs fake timers.
 */
export async function simulateAsking(seed: number, tell: (line: string) => void = () => {}): Promise<string[]> {
  const next = randomFrom(seed);
  const random = (below: number) => Math.floor(next() * below);
  const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
  const page = openAskAiPage(() => 1 + random([10, 100, 1500][random(3)] as number));
  const { company } = page.tenant;
  const room = [...company.rooms.values()].find(({ name }) => name === 'launch');
  let name = 'Ann';
  let asked = 0;
  const agreed = new Set<string>();
  const wrong: string[] = [];

  /**
   * Questions that were asked right after a new chat was started. Each must be the first question of its conversation.
   */
  const openings = new Set<string>();
  /**
   * New chats whose first question was still being sent when the page was reloaded. If the server receives it only after
   * the page has found the chat empty, the next "New chat" uses the same chat.
   */
  const lateChats = new Set<string>();

  const ask = (question: string) => void store.dispatch(sendAskAiQuestionAsync(question));
  const questions = [
    () => ask(`Who knows of the ${['posters', 'tent', 'doors'][random(3)]}?`),
    () => ask(`Send "word ${asked}" to launch`),
    () => ask('Show me a form'),
    () => ask('A full report, please'),
  ];
  const decide = () => {
    const message = askAi().messages.findLast(({ confirmation }) => confirmation && !confirmation.resolved);
    const { confirmationId: id, message: text = '' } = message?.confirmation ?? {};
    if (!id) return;
    const isAgreed = random(3) > 0;
    if (isAgreed) agreed.add(/word \d+/.exec(text)?.[0] ?? '');
    for (let click = 0; click <= random(2); click++) void store.dispatch(resolveAskAiConfirmationAsync(id, isAgreed));
  };
  const fillIn = () => {
    const index = askAi().messages.findLastIndex(({ uiResponse }) => uiResponse?.components?.length === 2);
    const form = askAi().messages[index]?.uiResponse?.components?.at(-1);
    const inputId = /input_id=(.+)/.exec(String(form?.submit_url))?.[1];
    if (inputId) void store.dispatch(submitAskAiFormAsync(index, '1', { inputId, data: { team: name } }));
  };
  const signInAs = (person: string) => {
    const { status, unasked } = askAi();
    if (status === 'streaming' && unasked) lateChats.add(unasked);
    page.signOut();
    name = person;
    page.signIn(name);
    void store.dispatch(hydrateAskAi());
  };
  const steps: Record<string, () => void> = {
    ask: () => {
      asked += 1;
      questions[random(questions.length)]?.();
    },
    decide,
    fillIn,
    stop: () => void store.dispatch(cancelAskAiStreamAsync()),
    retry: () => void store.dispatch(retryAskAiTurnAsync()),
    startAnew() {
      const isFree = askAi().status !== 'streaming';
      void store.dispatch(startNewAskAiChatAsync());
      if (!isFree || random(2)) return;
      asked += 1;
      openings.add(`Send "word ${asked}" to launch`);
      ask(`Send "word ${asked}" to launch`);
    },
    goBack: () => void store.dispatch(resumeAskAiThreadAsync(askAi().threads[random(3)]?.id ?? '')),
    dropStreams: () => page.tenant.dropPushConnections(),
    loseNetwork: () => {
      page.tenant.isReachable = false;
      page.tenant.dropPushConnections();
      setTimeout(
        () => {
          page.tenant.isReachable = true;
        },
        random(random(2) ? 4000 : 60_000),
      );
    },
    reload: () => signInAs(name),
    changeAccount: () => signInAs(people[random(2)] ?? 'Ann'),
  };
  const names = Object.keys(steps);
  /** Returns a random step: like real users, mostly a question or a reply to an open confirmation or form. */
  const chooseStep = (): string => {
    const last = askAi().messages.at(-1);
    if (random(2) && last?.confirmation && !last.confirmation.resolved) return 'decide';
    if (random(2) && last?.uiResponse) return 'fillIn';
    return random(2) ? 'ask' : (names[random(names.length)] as string);
  };

  /**
   * Displayed answers that the server had not finished yet. At the end of the test, the server's conversation (`turns`)
   * must contain at least `times` answers that start with `content`.
   */
  const growing: { turns: readonly Turn[]; content: string; times: number }[] = [];
  const countOf = (turns: readonly Turn[], content: string) =>
    turns.filter(({ text }) => text.startsWith(content)).length;
  const check = (step: string) => {
    const { conversationId, messages } = askAi();
    const person = [...company.people.values()].find((each) => each.name === name) as Person;
    const turns = assistanceOf(company, person).conversations.get(conversationId ?? '')?.turns ?? [];
    const { partial, content = '' } = messages.at(-1) ?? {};
    if (partial && content && conversationId) growing.push({ turns, content, times: 1 });
    const [first, ...others] = strangersAmong(messages, turns);
    // One displayed answer can be missing on the server, because the server is still writing it. This answer is checked
    // at the end of the test.
    if (first) growing.push({ turns, content: first.content, times: 1 + countOf(turns, first.content) });
    for (const { content: text, confirmation } of others)
      wrong.push(
        `after ${step}, ${name} sees: “${text.slice(0, 40)}…${text.slice(-40)}” ${confirmation?.confirmationId}`,
      );
    for (const [id, conversation] of assistanceOf(company, person).conversations)
      for (const { text } of conversation.turns.slice(1))
        if (openings.has(text) && conversation.turns[0]?.text !== text && !lateChats.has(id))
          wrong.push(`after ${step}, ${text} stands in an older conversation`);
    for (let word = 1; word <= asked; word++) {
      const times = room?.messages.filter(({ text }) => text === `word ${word}`).length ?? 0;
      if (times > (agreed.has(`word ${word}`) ? 1 : 0))
        wrong.push(`after ${step}, word ${word} was sent ${times} times`);
    }
  };

  for (let number = 0; number < STEPS && wrong.length === 0; number++) {
    const step = chooseStep();
    tell(`${number} ${step}, ${askAi().status}`);
    steps[step]?.();
    await pass(random(random(4) ? 2500 : 20_000));
    check(step);
  }

  page.tenant.isReachable = true;
  await pass(200_000);
  check('a rest');
  for (const { turns, content, times } of growing)
    if (countOf(turns, content) < times) wrong.push(`an answer had a hole, or was another’s: ${content.slice(-200)}`);
  ask('Who knows of the posters?');
  await pass(30_000);
  const last = askAi().messages.at(-1);
  if (askAi().status !== 'idle' || !last?.content.includes('posters'))
    wrong.push(`no answer at the end: ${last?.content}`);
  page.signOut();
  await pass(10_000);
  return wrong;
}
