// @vitest-environment jsdom
import { beforeEach, expect, it } from 'vitest';
import { translator } from '../text/translator';
import {
  clearMentionChannels,
  hasChannelMentions,
  makeChannelMention,
  parseMentionChannels,
  rememberMentionChannels,
  renderChannelMentions,
  setChannelResolver,
} from './channelMentions';

// Remembered names and the resolver live in the module, and would carry over into the next test.
beforeEach(() => {
  clearMentionChannels();
  setChannelResolver(null);
});

it('shows the current name of a channel, or else the last known name, or else the name in the message', () => {
  const markup = '#[old](channel:40)';
  const known = { id: 40, name: 'known', isPrivate: false, archived: false };
  const privateLabel = translator.__('chat_channel_mention_private');
  // With nothing known, the written name stands, except for the placeholder, which gives the
  // private label.
  expect([markup, '#[private-channel](channel:40)'].map((text) => renderChannelMentions(text))).toEqual([
    '#old',
    privateLabel,
  ]);
  rememberMentionChannels([{ ...known, name: 'remembered' }]);
  // A null name doesn't erase the one remembered before.
  rememberMentionChannels([{ ...known, name: null }]);
  expect(renderChannelMentions(markup)).toBe('#remembered');
  expect(renderChannelMentions(markup, [known])).toBe('#known');
  // The passed entry hides the remembered one even without a name, so `isPrivate` decides.
  expect(renderChannelMentions(markup, [{ ...known, name: null, isPrivate: true }])).toBe(privateLabel);
  setChannelResolver((id) => (id === 40 ? { name: 'current', archived: false } : null));
  // 0 is no valid id, so that markup stays as written.
  expect(renderChannelMentions(`${markup} #[x](channel:0)`, [known])).toBe('#current #[x](channel:0)');
});

it('removes brackets and line breaks from a channel’s name, because they would end the markup of its mention', () => {
  // `]` and the line break become a space each, and the one from `[` is trimmed off the end.
  expect(makeChannelMention(4, 'a]\nb[')).toBe('#[a  b](channel:4)');
  expect(makeChannelMention(4, ' ')).toBe('#[private-channel](channel:4)');
  // The same text comes twice because the shared pattern is global: a position kept from the first
  // search would spoil the second.
  const texts = ['#[a](channel:4)', '#[a](channel:4)', '](channel:4)'];
  expect(texts.map(hasChannelMentions)).toEqual([true, true, false]);
});

it('reads the channels that a message mentions, and leaves out invalid entries', () => {
  expect(parseMentionChannels([{ id: '4', name: ' ', is_private: true }, { id: 0 }, null])).toEqual([
    { id: 4, name: null, isPrivate: true, archived: false },
  ]);
  // Undefined sets a missing list apart from an empty one.
  expect(parseMentionChannels(null)).toBeUndefined();
});
