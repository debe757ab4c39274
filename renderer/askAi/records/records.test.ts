import { expect, it } from 'vitest';
import { safeAnswerLink } from './safeAnswerLink';
import { sameAskAiMessage, toAskAiMessages } from './toAskAiMessages';
import { toAskAiLinks, toAskAiThread } from './toAskAiThread';
import { toAskAiNextTurn, toAskAiSource, toAskAiTurnExtras } from './toAskAiTurnExtras';

it.each([
  ['/notes/5?tab=1', true],
  ['https://acme.example/a', true],
  ['HTTP://acme.example', true],
  ['//evil.example', false],
  ['/\\evil.example', false],
  ['javascript:alert(1)', false],
  ['https://me:secret@acme.example', false],
  ['https://acme.example/a b', false],
  ['https://acme.example/"onclick', false],
  ['/a\u0000b', false],
  ['https://', false],
  [['/a'], false],
])('accepts only links that can’t mislead the user (link: %s, accepted: %s)', (link, isSafe) => {
  expect(safeAnswerLink(link)).toBe(isSafe ? link : null);
});

it("accepts only paths in a source's `url`, and only web addresses in its `external_url`", () => {
  const of = (url: unknown, external_url?: unknown) => toAskAiSource({ title: 'T', url, external_url })?.href;
  const web = 'https://web.example/';
  expect([of('/a', web), of(undefined, web), of(web), of('javascript:x', 'data:x')]).toEqual([
    '/a',
    web,
    undefined,
    undefined,
  ]);
  expect(toAskAiLinks({ chat: '.evil.example/', memory: '/memory' })).toMatchObject({ chat: null, memory: '/memory' });
});

it('reads the data of an answer, and leaves out invalid values', () => {
  const button = (action: string, args: object) => ({ action, label: 'L', args });
  const row = (contextual: boolean) => ({
    type: 'button_row',
    props: {
      contextual,
      buttons: [
        button('turbo_visit', { url: 'https://evil.example' }),
        button('ask_follow_up', { prompt: 'More?' }),
        button('turbo_visit', { url: '/a' }),
        null,
        ...Array(5).fill(button('turbo_visit', { url: '/b' })),
      ],
    },
  });
  const { followUps, ...extras } = toAskAiTurnExtras({
    turn_id: 't0',
    agent: 'people',
    metadata: {
      turn_id: 't1',
      agent_domain: 'multi_agent',
      follow_ups: row(true),
      tool_confirmation_id: 'c',
      provenance: { kind: 'computed', citation_count: '3', sources: [{ title: '' }, { title: 'S', marker: '[x]' }] },
      confirmation_pending: false,
      ui_response: {
        components: [
          {
            type: 'confirmation_prompt',
            props: { confirmation_id: 'c1', message: 'Sure?', type: 'x' },
            message: 'Now?',
          },
          { props: {} },
        ],
      },
    },
  });
  expect(followUps?.map(({ kind }) => kind)).toEqual(['follow_up', 'action', 'action', 'action']);
  expect(toAskAiTurnExtras({ follow_ups: row(false) }).followUps?.map(({ kind }) => kind)).not.toContain('follow_up');
  expect(extras).toEqual({
    turnId: 't1',
    correctable: false,
    feedbackAllowed: false,
    provenance: { kind: 'computed', sources: [{ title: 'S' }] },
    uiResponse: { components: [{ type: 'confirmation_prompt', confirmation_id: 'c1', message: 'Now?' }] },
    confirmation: { confirmationId: 'c1', message: 'Now?', resolved: 'expired' },
  });
  for (const odd of [null, 'x', [], { metadata: 5 }]) expect(toAskAiTurnExtras(odd)).toEqual({});
});

it('reads the next confirmation that the assistant requests after a confirmed action, if there is one', () => {
  const asked = { id: 'c2', summary: 'Delete it?', destructive: true };
  expect([
    toAskAiNextTurn({ requires_confirmation: true, confirmation: asked }),
    toAskAiNextTurn({ text: 'Done' }),
  ]).toEqual([{ confirmation: { confirmationId: 'c2', message: 'Delete it?', destructive: true } }, null]);
});

it('copies the assistant’s task, such as a summary, from an answer to its question', () => {
  const answer = (chat_action: object) => ({ role: 'assistant', content: 'A', metadata: { chat_action } });
  const question = { role: 'user', content: 'Q' };
  const verb = { verb: 'summarize', room_id: 5, thread_root_id: 6, message_id: 7, since_message_id: 8, posted: true };
  const [first, second, third, fourth] = toAskAiMessages([
    question,
    answer(verb),
    question,
    answer({ ...verb, room_id: '5' }),
  ]);
  expect(first?.chatVerb).toEqual({ verb: 'summarize', roomId: 5, threadRootId: 6 });
  expect(second?.chatVerb).toMatchObject({ posted: true, history: { mayReply: false } });
  expect([third?.chatVerb, fourth?.chatVerb]).toEqual([undefined, undefined]);
  const same = { role: 'assistant', content: 'A', timestamp: 1 } as const;
  expect([sameAskAiMessage(same, { ...same, turnId: 'a' }), sameAskAiMessage(same, { ...same, timestamp: 2 })]).toEqual(
    [true, false],
  );
  expect(toAskAiThread({ id: 'x', status: 'active', active: false })).toMatchObject({ active: true, messageCount: 0 });
});
