// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, it, test, vi } from 'vitest';
import { configSuccess } from '../../auth/authCreators';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { buildGifServiceUrl, fetchGifs } from './fetchGifs';
import { GifPicker } from './GifPicker';

const settings = { locale: 'de', quality: 'md', previewQuality: 'sm', contentFilter: 'high' };
/**
 * The two slashes at the end make the exact URLs expected below check the trimming of the base URL
 * as well.
 */
const config = { api_key: 'key', base_url: 'https://gifs.example/api/v1//' };
const file = (url: string) => ({ gif: { url, width: 4, height: 3 } });
/**
 * By default an item has only an md file, so its preview falls back to the full image. `more` is
 * spread last and can therefore replace the type or the files.
 */
const item = (slug: string, more: object = {}) => ({
  slug,
  title: slug,
  type: 'gif',
  file: { md: file(slug) },
  ...more,
});
/**
 * The service's answer names page 2 whatever page was requested, and `fetchGifs` prefers that
 * number to its own argument. A response body can be read only once, so each answer needs a new
 * Response.
 */
const responseWith = (...data: object[]) =>
  Response.json({ result: true, data: { current_page: 2, has_next: true, data } });
/**
 * The order matters, because the URLs are compared as whole strings and parameters appear in the
 * order in which `fetchGifs` lists them.
 */
const query = 'format_filter=gif&locale=de&content_filter=high';

/**
 * React tracks the value through a setter on the input element itself. Calling the prototype's
 * setter goes around that, so React notices a difference when the input event arrives and runs its
 * change handler.
 */
const type = (text: string) =>
  act(async () => {
    const input = document.querySelector('input') as HTMLInputElement;
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(input, text);
    input.dispatchEvent(new Event('input', { bubbles: true }));
  });

const asked = vi.fn<(url: string, init?: RequestInit) => Promise<Response>>();
// The reset also discards recorded calls and queued one-time answers, so none of them reach the
// next test.
beforeEach(() => {
  vi.stubGlobal(
    'fetch',
    asked.mockReset().mockImplementation(async () => responseWith(item('a'))),
  );
});

test.each(['https://x.example/api/v1', 'https://x.example/api/v1/', 'https://x.example/api/v1//'])(
  'builds the URL of a GIF search from the base URL %s',
  (base) => {
    // The slash that is put back after trimming is essential: without it, `new URL` would replace
    // the last segment, v1, with the path. The space in the query becomes a plus sign.
    expect(buildGifServiceUrl(base, 'key/gifs/search', { q: 'a b' })).toBe(
      'https://x.example/api/v1/key/gifs/search?q=a+b',
    );
  },
);

it('leaves out ads, and GIFs that exist only in a small size', async () => {
  const both = { md: file('big'), sm: file('small') };
  // Of these four, c is dropped for its type and d because it has no md file to send. Only b has a
  // preview of its own.
  asked.mockResolvedValueOnce(
    responseWith(
      item('a'),
      item('b', { file: both }),
      item('c', { type: 'ad' }),
      item('d', { file: { sm: file('s') } }),
    ),
  );
  expect(await fetchGifs('', 2, settings, config)).toMatchObject({
    gifs: [
      { id: 'a', imageUrl: 'a', previewUrl: 'a', width: 4, height: 3 },
      { id: 'b', imageUrl: 'big', previewUrl: 'small' },
    ],
    page: 2,
    hasPrev: true,
    hasNext: true,
  });
  // An empty term asks for trending GIFs and leaves out `q`, while a term switches the path to
  // search.
  await fetchGifs('cat', 1, settings, config);
  expect(asked.mock.calls.map(([url]) => url)).toEqual([
    `https://gifs.example/api/v1/key/gifs/trending?${query}&page=2&per_page=9`,
    `https://gifs.example/api/v1/key/gifs/search?${query}&page=1&per_page=9&q=cat`,
  ]);
});

test.each([null, { api_key: '' }, { api_key: 'key', enabled: false }])(
  'sends no request to the GIF service when its configuration is %j',
  async (off) => {
    expect(await fetchGifs('cat', 1, settings, off)).toEqual({ gifs: [], page: 1, hasPrev: false, hasNext: false });
    expect(asked).not.toHaveBeenCalled();
  },
);

it('searches for GIFs when the user pauses typing, and ignores delayed results of earlier searches', async () => {
  // The fake clock must be in place before the picker is rendered, so that its typing pause runs
  // on it.
  vi.useFakeTimers();
  store.dispatch(configSuccess({ KlipyConfig: config }));
  const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
  const titles = () => [...document.querySelectorAll('[title]')].map((each) => each.getAttribute('title'));
  const onSelect = vi.fn();
  const handlers = { onToggle() {}, onBack() {}, onSend() {}, onSelect };
  let respondLate = (_response: Response) => {};
  // The request made on opening stays unanswered until `respondLate` is called, which lets a newer
  // search overtake it.
  asked.mockReturnValueOnce(
    new Promise((resolve) => {
      respondLate = resolve;
    }),
  );
  await pageForTest()(
    <>
      <button type="button" id="anchor" />
      <GifPicker {...handlers} isOpen target="anchor" showPreview={false} previewUrl="" />
    </>,
  );
  await pass(0);
  expect(asked).toHaveBeenCalledOnce();
  await type('c');
  await pass(300);
  await type('cat');
  // The second word restarts the wait. By now 300 + 499 = 799 ms have passed since the first
  // letter but only 499 since the last change, so there is still just the opening request. One
  // more millisecond completes the 500.
  await pass(499);
  expect(asked).toHaveBeenCalledOnce();
  asked.mockResolvedValueOnce(responseWith(item('cat')));
  await pass(1);
  expect(asked.mock.lastCall?.[0]).toContain('q=cat');
  // The opening request is answered only now, after the results for cat are on show, and must not
  // replace them.
  respondLate(responseWith(item('late')));
  await pass(0);
  expect(titles()).toContain('cat');
  expect(titles()).not.toContain('late');

  await act(async () => (document.querySelector('[title="cat"]') as HTMLElement).click());
  expect(onSelect).toHaveBeenCalledWith(expect.objectContaining({ imageUrl: 'cat', description: 'cat' }));
  // Choosing a GIF also reports its slug and the search term to the service.
  expect(asked.mock.lastCall).toMatchObject([
    'https://gifs.example/api/v1/key/gifs/share/cat',
    { method: 'POST', body: '{"q":"cat"}' },
  ]);
  vi.useRealTimers();
});

it('selects the last search when it is opened again, so that the next typed word replaces it', async () => {
  const render = pageForTest();
  const show = (isOpen: boolean) =>
    render(
      <>
        <button type="button" id="anchor" />
        <GifPicker
          {...{ onToggle() {}, onBack() {}, onSend() {}, onSelect() {}, isOpen }}
          target="anchor"
          showPreview={false}
          previewUrl=""
        />
      </>,
    );
  await show(true);
  await type('party');
  await show(false);
  await show(true);
  const input = document.querySelector('input') as HTMLInputElement;
  // A selection from 0 to 5 covers all five letters of party.
  expect([input.value, input.selectionStart, input.selectionEnd]).toEqual(['party', 0, 5]);
});

it.each(['Close', 'Send'])(
  'returns the keyboard focus to the message field or its button after a click on "%s"',
  async (name) => {
    const anchor = () => document.getElementById('anchor');
    const handlers = { onToggle() {}, onBack() {}, onSend() {}, onSelect() {} };
    await pageForTest()(
      <>
        <button type="button" id="anchor" />
        <GifPicker {...handlers} isOpen target="anchor" showPreview previewUrl="a" />
      </>,
    );
    // Without this check, the last expectation could pass even if the click moved no focus.
    expect(document.activeElement).not.toBe(anchor());
    const buttons = [...document.querySelectorAll<HTMLElement>('[role="dialog"] button')];
    const button = buttons.findLast((each) => [each.getAttribute('aria-label'), each.textContent].includes(name));
    // If no button matches, nothing is clicked and the expectation below fails.
    await act(async () => button?.click());
    expect(document.activeElement).toBe(anchor());
  },
);
