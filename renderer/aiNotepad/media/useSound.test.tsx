// @vitest-environment jsdom
import { act } from 'react';
import { expect, test } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { useSound } from './useSound';

function Sound({ url }: { url: string }) {
  const { elementProps, hasFailed } = useSound({ url });
  return (
    <figure>
      <audio {...elementProps} />
      {hasFailed && 'failed'}
    </figure>
  );
}

test('a sound whose address has run out plays again with the fresh one that comes', async () => {
  const show = pageForTest();
  await show(<Sound url="old" />);
  const audio = document.querySelector('audio') as HTMLAudioElement;
  const happens = (event: string) => act(async () => void audio.dispatchEvent(new Event(event)));
  await happens('play');
  await happens('error');
  expect([audio.getAttribute('src'), audio.parentElement?.textContent]).toEqual(['old', 'failed']);
  await show(<Sound url="fresh" />);
  expect([audio.getAttribute('src'), audio.parentElement?.textContent]).toEqual(['fresh', '']);
});
