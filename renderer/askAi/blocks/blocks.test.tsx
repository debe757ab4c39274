// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { copyAnswerText } from '../answer/copyAnswerText';
import { resolveSafeLink } from '../answer/resolveSafeLink';
import type { AskAiComponent } from '../records/askAiRecords';
import { chartGeometry } from './chartGeometry';
import { PlaybookForm } from './forms/PlaybookForm';
import { formKeyOf, playbookInputId } from './forms/playbookFields';
import { GenerativeUiResponse } from './GenerativeUiResponse';
import { type ChartData, normalizeChartData } from './normalizeChartData';

/**
 * The parameters are `unknown` so that tests can pass malformed labels and values, as an answer
 * might.
 */
const chart = (labels: unknown, data: unknown) => ({
  type: 'chart',
  chart_type: 'line',
  labels,
  datasets: [{ data }],
});

// The limit has to hold in both views: the circles belong to the drawing, the rows to the table
// that is hidden behind it.
it('shows only the first 200 points of a huge chart, and tells the user that there are more', async () => {
  const many = Array.from({ length: 1_000_000 }, (_, index) => index);
  await pageForTest()(<GenerativeUiResponse ui={{ components: [chart(many, many)] }} renderMarkdown={String} />);
  expect(document.querySelectorAll('circle')).toHaveLength(200);
  expect(document.querySelectorAll('tbody tr')).toHaveLength(200);
  expect(document.body.textContent).toContain('Showing the first 200 labels');
});

it('copies the name of a chart in a line of its own', async () => {
  await pageForTest()(<GenerativeUiResponse ui={{ components: [chart(['Mon'], [5])] }} renderMarkdown={String} />);
  // The chart has no title and its series has no label, so the expected text uses the default
  // names. The drawing is not copied, so the values appear once.
  const { text } = copyAnswerText(document.body, '', [], '', 'acme.test');
  expect(text).toContain('Chart — Data table\nLabel\tSeries 1\nMon\t5');
});

it('separates the values of an answer from their names, also when it is copied', async () => {
  const components = [
    { type: 'progress_bar', label: 'Stores', value: 5, max: 10 },
    { type: 'timeline', steps: [{ title: 'Launch', timestamp: 'Jan 15' }] },
    { type: 'metric_list', metrics: [{ label: 'Orders', value: 12, change: '+3 %' }] },
  ];
  await pageForTest()(<GenerativeUiResponse ui={{ components }} renderMarkdown={String} />);
  const { text } = copyAnswerText(document.body, '', [], '', 'acme.test');
  // Components are separated by a blank line, while a name and its value share a line with a space
  // between them. The progress of 5 out of 10 is written as 50%.
  expect(text.split('\n\n')).toEqual(['Stores 50%', '1. Launch Jan 15', 'Orders 12 +3 %']);
});

it('treats missing and invalid chart values as gaps, and supports very large numbers', () => {
  // Numeric text such as "12" is converted, whereas blank text, null and other text become null.
  // The position of each value is kept, so the gaps stay under their labels.
  const data = normalizeChartData(chart(['a', 'b', 'c', 'd', 'e'], ['12', ' ', null, 'x', -1e308]), 'S') as ChartData;
  expect(data.series[0]).toEqual({ label: 'S 1', values: [12, null, null, null, -1e308] });
  // The distance between 1e308 and -1e308 is greater than the largest number JavaScript can hold,
  // so a plain subtraction would give Infinity.
  const { lineOf, marks } = chartGeometry({ ...data, series: [{ label: '', values: [1e308, null, 3, 4, -1e308] }] });
  // Each "M" starts a new piece of the line. The gap at the second value separates the first point
  // from the last three, which makes two pieces.
  expect(lineOf(0).match(/M/g)).toHaveLength(2);
  // The check also rejects NaN, because every comparison with NaN is false.
  expect(marks[0]?.every(({ y }) => y >= 18 && y <= 244)).toBe(true);
});

it('shows HTML as text, and ignores unknown or deeply nested components', async () => {
  let nested: AskAiComponent = { type: 'notice', message: 'deep' };
  // Builds 3000 levels around the notice in a loop. Rendering stops at the nesting limit, long
  // before it reaches the innermost text.
  for (let depth = 0; depth < 3000; depth++) nested = { type: 'composite', components: [nested] };
  const parts = [{ type: 'notice', message: '<img src=x onerror=alert(1)>' }, { type: 'constructor' }, nested];
  await pageForTest()(<GenerativeUiResponse ui={{ components: parts }} renderMarkdown={String} />);
  // The message must appear as literal characters, so no image element may be created from it.
  expect(document.querySelector('img')).toBeNull();
  expect(document.body.textContent).toContain('<img src=x');
  expect(document.body.textContent).not.toContain('deep');
});

it('shows the real domain of a link whose text names another domain', async () => {
  const items = [{ url: 'https://evil.example/a', label: 'bank.example' }];
  const ui = { components: [{ type: 'link_list', items }] };
  await pageForTest()(<GenerativeUiResponse ui={ui} renderMarkdown={String} />);
  // The label looks like a domain but differs from the target, so the target's domain is added in
  // brackets.
  expect(document.querySelector('li')?.textContent).toContain('bank.example (evil.example)');
});

// Both names collide with built-in properties: "elements" with the form's own list of fields, and
// "__proto__" with the prototype of a plain object. The number field has a minimum above its
// maximum and a pattern that is not a valid regular expression, and neither may block the form.
it('sends a form only when all its fields are valid, even if a field is called "elements" or "__proto__"', async () => {
  const onSubmit = vi.fn(async () => ({ ok: false, error: 'Not today' }));
  const component = {
    type: 'form_collector',
    fields: [
      { name: 'elements', type: 'color', default_value: 'a' },
      { name: '__proto__', default_value: 'b' },
      { name: 'days', type: 'checkbox', required: true, options: ['Mon', '', { value: 'Tue' }] },
      { name: 'pay', type: 'number', default_value: 5, validation: { min: 9, max: 1, pattern: '((' } },
      { name: 'size', type: 'radio', options: ['S'] },
      { name: 'news_letter', type: 'switch' },
    ],
  };
  await pageForTest()(<PlaybookForm component={component} formKey="f" onSubmit={onSubmit} />);
  const send = () => act(async () => document.querySelector<HTMLButtonElement>('[type="submit"]')?.click());
  // At this point only the required checkbox group is unanswered, so it alone must stop the form.
  // Selecting one option removes the error without another attempt to send.
  await send();
  expect(onSubmit).not.toHaveBeenCalled();
  expect(document.querySelector('[data-invalid]')?.textContent).toContain('Select at least one.');
  await act(async () => document.querySelector<HTMLInputElement>('[value="Tue"]')?.click());
  expect(document.querySelector('[data-invalid]')).toBeNull();
  await send();
  // The mock is declared without parameters, so its recorded calls are typed as empty and need a
  // cast.
  const [data, text] = onSubmit.mock.calls[0] as unknown as [object, string];
  // Entries are compared because an object literal with `__proto__` would set the prototype
  // instead of a key. The number is sent as text, the switch as false even though it was not
  // touched, and the radio group without a choice is left out.
  expect(Object.entries(data)).toEqual([
    ['elements', 'a'],
    ['__proto__', 'b'],
    ['days', ['Tue']],
    ['pay', '5'],
    ['news_letter', false],
  ]);
  expect(text.split('\n').at(-1)).toBe('news letter: No');
  // The handler reports a failure, so its message has to appear in the form as an alert.
  expect(document.querySelector('[role="alert"]')?.textContent).toBe('Not today');
});

it('keeps the user’s input when an unfinished form is shown again, but does not copy it to other forms', async () => {
  const component = {
    type: 'form_collector',
    fields: [
      { name: 'team', default_value: 'a' },
      { name: 'days', type: 'checkbox', options: ['Mon', 'Tue'], default_value: ['Mon'] },
      { name: 'news', type: 'switch' },
    ],
  };
  // Empties the page and renders the form anew, so input can reappear only if it was remembered
  // outside the removed elements.
  const show = async (answerId: string) => {
    document.body.innerHTML = '';
    await pageForTest()(<PlaybookForm component={component} formKey="form-0" answerId={answerId} />);
  };
  // Text fields give their value, the others whether they are checked. The order is therefore
  // team, Mon, Tue, news.
  const filledIn = () =>
    [...document.querySelectorAll('input')].map(({ type, value, checked }) => (type === 'text' ? value : checked));
  await show('t1');
  expect(filledIn()).toEqual(['a', true, false, false]);
  const [team, mon, , news] = document.querySelectorAll('input');
  // Assigning `value` fires no input event, so the typed text has to be read from the field
  // itself.
  await act(async () => {
    if (team) team.value = 'Stores';
    mon?.click();
    news?.click();
  });
  await show('t1');
  expect(filledIn()).toEqual(['Stores', false, false, true]);
  // The form key is the same as before and only the answer differs, so the defaults must come
  // back.
  await show('t2');
  expect(filledIn()).toEqual(['a', true, false, false]);
});

// The ID is taken only from a relative address in the mode "form_post". The same path in the mode
// "chat" or on another host gives null.
it('never sends the values of a form to an address on another server', () => {
  const block = (url: string, mode = 'form_post') => ({ type: 'form_collector', submit_mode: mode, submit_url: url });
  expect(playbookInputId(block('/ask_ai/playbook_input?input_id=42'))).toBe('42');
  expect(playbookInputId(block('/ask_ai/playbook_input?input_id=42', 'chat'))).toBeNull();
  expect(playbookInputId(block('https://x.test/ask_ai/playbook_input?input_id=42'))).toBeNull();
  expect(formKeyOf(block(''), '2-1')).toBe('form-2-1');
});

it('copies an answer without its scripts, forms and unsafe links', () => {
  const body = document.createElement('div');
  // Gathers the cases that copying must handle: an event handler, a script, links of several
  // schemes, nested and renumbered lists, an excluded form, task checkboxes and a table with a
  // caption.
  body.innerHTML = `<p onclick="x()">Hi&nbsp;<a href="javascript:x()">there</a> <a href="/notes/1">note</a>, <a href="mailto:a@b.c">a@b.c</a></p>
    <script>x()</script><ol start="3">\n<li>three\n<ul>\n<li>a</li>\n<li>b</li>\n</ul>\n</li>\n<li>four</li>\n<li value="1">one</li></ol><form data-askai-copy-exclude>no</form>
    <ul><li class="task-list-item"><input type="checkbox" checked> paid</li><li class="task-list-item"><input type="checkbox"> sent</li></ul>
    <table><caption>Who <mark>writes</mark></caption>\n<tr><th>Name</th><th>Messages</th></tr></table>`;
  const sources = [{ title: 'Plan', marker: '[1]', href: '//evil.test' }];
  const { html, text } = copyAnswerText(body, '', sources, 'Sources', 'acme.test');
  expect(html).not.toMatch(/script|onclick|evil|form/);
  expect(html).toContain('<table border="1"');
  // The relative link is completed with the given host and written after its text. The mail link
  // already shows its address, so it is not repeated, and the script link leaves only its text.
  expect(text).toContain('Hi there note (https://acme.test/notes/1), a@b.c\n');
  // The numbering follows the HTML: `start` makes the first item 3, the next is 4, and `value`
  // sets the last one to 1.
  expect(text).toContain('3. three\n   • a\n   • b\n4. four\n1. one');
  expect(text).toContain('• [x] paid\n• [ ] sent');
  expect(text).toContain('Who writes\nName\tMessages');
  // The source's link leads to another host without naming a scheme. The title and marker are kept
  // as text, but the link is dropped.
  expect(text).toContain('• [1] Plan');
  // URL parsers ignore line breaks and read backslashes like slashes in web addresses, so
  // comparing only the start of the text would miss some of these forms.
  for (const unsafe of ['javascript:x()', 'data:text/html,x', 'java\nscript:x', '\\\\host', ''])
    expect(resolveSafeLink(unsafe, 'acme.test')).toBeNull();
});
