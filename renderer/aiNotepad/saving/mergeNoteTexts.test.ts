// @vitest-environment jsdom
import { afterEach, describe, expect, it } from 'vitest';
import { endSession } from '../../foundation/session/sessionLife';
import { mergeNoteTexts } from './mergeNoteTexts';
import { rememberOwnLines } from './ownLines';

// Otherwise, lines from `rememberOwnLines` would also count in the next tests.
afterEach(endSession);

// The merge has three sides: the text from which both users started, the user's own text, and the
// text into which it is merged. `mergeAndSendNote` passes the server's text, or the result of the
// previous change, as the last one. The order of the last two arguments matters, because for new
// text at the same place the merge often puts the third one first.
describe('merging the texts of two users', () => {
  // The middle line has two words and a neighbour on both sides, so the first three rows can
  // change the line above it, the line itself or the line below it. Rows that need lists, empty
  // lines or moved sections bring their own starting text.
  const base = '<h1>Plan</h1><p>one two</p><p>end</p>';
  // The columns are name, starting text, own text, the other text and the expected result. The
  // rows show which change wins. Words that one user writes in a line save it from deletion by the
  // other, but a tick doesn't save a deleted item. If both type at the same place, as in `a mine`
  // and `a theirs`, the result is `a theirs mine`. If both change the same word, both versions
  // stay: `planned plans`.
  it.each([
    [
      'changes of only one user',
      base,
      '<h1>Plan</h1><p>one two three</p><p>end</p>',
      base,
      '<h1>Plan</h1><p>one two three</p><p>end</p>',
    ],
    [
      'changes in two different lines',
      base,
      '<h1>Plan A</h1><p>one two</p><p>end</p>',
      '<h1>Plan</h1><p>one two</p><p>the end</p>',
      '<h1>Plan A</h1><p>one two</p><p>the end</p>',
    ],
    [
      'new lines at the same place',
      base,
      '<h1>Plan</h1><p>mine</p><p>one two</p><p>end</p>',
      '<h1>Plan</h1><p>theirs</p><p>one two</p><p>end</p>',
      '<h1>Plan</h1><p>theirs</p><p>mine</p><p>one two</p><p>end</p>',
    ],
    [
      'a new line while the other user deletes a line with the same words',
      '<p>Milk - Anna</p><p>Bread - Anna</p><p>end</p>',
      '<p>Milk - Anna</p><p>Bread - Anna</p><p>Eggs - Anna</p><p>end</p>',
      '<p>Bread - Anna</p><p>end</p>',
      '<p>Bread - Anna</p><p>Eggs - Anna</p><p>end</p>',
    ],
    ['new words at the same place', '<p>a</p>', '<p>a mine</p>', '<p>a theirs</p>', '<p>a theirs mine</p>'],
    [
      'a word that one user deletes at the end of a line while the other presses Enter twice in this line',
      '<p>Meet at the gate at nine sharp</p>',
      '<p>Meet at the gate at nine</p>',
      '<p>Meet at the gate</p><p></p><p>at nine sharp</p>',
      '<p>Meet at the gate</p><p></p><p>at nine</p>',
    ],
    [
      'a word that one user corrects while the other adds a heading in the middle of this line',
      '<p>We sold forty tent on Friday. The dealers want to see the new price list.</p>',
      '<p>We sold forty tents on Friday. The dealers want to see the new price list.</p>',
      '<p>We sold forty tent on Friday.</p><h2>Next steps</h2><p>The dealers want to see the new price list.</p>',
      '<p>We sold forty tents on Friday.</p><h2>Next steps</h2><p>The dealers want to see the new price list.</p>',
    ],
    [
      'the rest of a sentence in front of which the other user presses Enter and adds some words',
      '<p>We sold sixty tents on Saturday. The dealers want</p>',
      '<p>We sold sixty tents on Saturday. The dealers want to see the price list.</p>',
      '<p>We sold sixty tents on Saturday.</p><p>By the way: The dealers want</p>',
      '<p>We sold sixty tents on Saturday.</p><p>By the way: The dealers want to see the price list.</p>',
    ],
    [
      'the rest of a sentence while the other user divides the line into three parts, with a heading above each new one',
      '<p>We sold sixty tents. Many people asked for the old lamps. The dealers want</p>',
      '<p>We sold sixty tents. Many people asked for the old lamps. The dealers want to see the price list.</p>',
      '<p>We sold sixty tents.</p><h2>Lamps</h2><p>Many people asked for the old lamps.</p><h2>Dealers</h2><p>The dealers want</p>',
      '<p>We sold sixty tents.</p><h2>Lamps</h2><p>Many people asked for the old lamps.</p><h2>Dealers</h2><p>The dealers want to see the price list.</p>',
    ],
    [
      'a name behind a task while the other user moves this task and another one to new places',
      '<p>Tents</p><p>Lamps</p><p>Stoves</p><p>Ropes</p>',
      '<p>Tents (Ann)</p><p>Lamps</p><p>Stoves</p><p>Ropes</p>',
      '<p>Ropes</p><p>Lamps</p><p>Stoves</p><p>Tents</p>',
      '<p>Ropes</p><p>Lamps</p><p>Stoves</p><p>Tents (Ann)</p>',
    ],
    [
      'words at the end of a line that the other user has moved by cut and paste, leaving an empty line behind',
      '<p>Tents</p><p>Lamps</p><p>Stoves</p><p>Ropes</p>',
      '<p>Tents</p><p>Lamps</p><p>Stoves (Ann)</p><p>Ropes</p>',
      '<p>Stoves</p><p>Tents</p><p>Lamps</p><p></p><p>Ropes</p>',
      '<p>Stoves (Ann)</p><p>Tents</p><p>Lamps</p><p></p><p>Ropes</p>',
    ],
    [
      'a new line at the end of a section while the other user moves this section up',
      '<h2>Tents</h2><p>a</p><h2>Website</h2><p>b</p><h2>Dates</h2>',
      '<h2>Tents</h2><p>a</p><h2>Website</h2><p>b</p><p>new</p><h2>Dates</h2>',
      '<h2>Website</h2><p>b</p><h2>Tents</h2><p>a</p><h2>Dates</h2>',
      '<h2>Website</h2><p>b</p><p>new</p><h2>Tents</h2><p>a</p><h2>Dates</h2>',
    ],
    [
      'a word at the end of a line that the other user turns into a heading',
      '<p>a</p><p>b</p>',
      '<p>a mine</p><p>b</p>',
      '<h2>a</h2><p>b</p>',
      '<h2>a mine</h2><p>b</p>',
    ],
    [
      'words that both users type in the same empty line',
      '<h2>To do</h2><p></p><h2>Done</h2>',
      '<h2>To do</h2><p>mine</p><h2>Done</h2>',
      '<h2>To do</h2><p>theirs</p><h2>Done</h2>',
      '<h2>To do</h2><p>theirs</p><p>mine</p><h2>Done</h2>',
    ],
    [
      'names with lists that both users write in the same empty line',
      '<h1>Today</h1><p></p>',
      '<h1>Today</h1><p>Ann</p><ul><li>tent</li></ul>',
      '<h1>Today</h1><p>Ben</p><ul><li>lamp</li></ul>',
      '<h1>Today</h1><p>Ben</p><ul><li>lamp</li></ul><p>Ann</p><ul><li>tent</li></ul>',
    ],
    [
      'a line at the end of a section below which the other user begins a new one',
      '<h2>Ann</h2><p>tent</p>',
      '<h2>Ann</h2><p>tent</p><p>mine</p>',
      '<h2>Ann</h2><p>tent</p><p></p><h2>Ben</h2><p>lamp</p>',
      '<h2>Ann</h2><p>tent</p><p>mine</p><p></p><h2>Ben</h2><p>lamp</p>',
    ],
    [
      'sentences in the same empty line, of which one user has typed only the first word, which is the same',
      '<h2>To do</h2><p></p><h2>Done</h2>',
      '<h2>To do</h2><p>We</p><h2>Done</h2>',
      '<h2>To do</h2><p>We need a tent</p><h2>Done</h2>',
      '<h2>To do</h2><p>We need a tent</p><p>We</p><h2>Done</h2>',
    ],
    [
      'text that one user types in an empty line before beginning another one, while the other adds a line between them',
      '<p>a</p><p></p><p>b</p>',
      '<p>a</p><p>mine</p><p>b</p><p></p>',
      '<p>a</p><p></p><p>theirs</p><p>b</p>',
      '<p>a</p><p>mine</p><p>theirs</p><p>b</p><p></p>',
    ],
    [
      'new items at the same place in a list that the server has made from typed text',
      '<ol><li data-list="bullet">a</li><li data-list="bullet">b</li></ol>',
      '<ul><li>a</li><li>mine</li><li>b</li></ul>',
      '<ul><li>a</li><li>theirs</li><li>b</li></ul>',
      '<ul><li>a</li><li>theirs</li><li>mine</li><li>b</li></ul>',
    ],
    [
      'two items that one user joins while the other changes the third, in a list that the server has made from typed text',
      '<p><br></p><ol><li data-list="bullet">a</li><li data-list="bullet">b</li><li data-list="bullet">c</li></ol>',
      '<p></p><ul><li>a, b</li><li>c</li></ul>',
      '<p></p><ul><li>a</li><li>b</li><li>c new</li></ul>',
      '<p></p><ul><li>a, b</li><li>c new</li></ul>',
    ],
    [
      'new items at the end of a list that the server has made from typed text',
      '<ol><li data-list="bullet">a</li></ol>',
      '<ul><li>a</li><li>mine</li></ul>',
      '<ul><li>a</li><li>theirs</li></ul>',
      '<ul><li>a</li><li>theirs</li><li>mine</li></ul>',
    ],
    [
      'a new heading below lines of which the other user makes a list',
      '<p>a</p><p>b</p>',
      '<ul><li>a</li><li>b</li></ul>',
      '<p>a</p><p>b</p><h2>Travel</h2>',
      '<ul><li>a</li><li>b</li></ul><h2>Travel</h2>',
    ],
    [
      'a new line between lines of which the other user makes a list',
      '<p>a</p><p>b</p>',
      '<ul><li>a</li><li>b</li></ul>',
      '<p>a</p><p>new</p><p>b</p>',
      '<ul><li>a</li></ul><p>new</p><ul><li>b</li></ul>',
    ],
    [
      'a new item below bullets that the other user numbers',
      '<ul><li>a</li><li>b</li></ul>',
      '<ol><li>a</li><li>b</li></ol>',
      '<ul><li>a</li><li>b</li><li>new</li></ul>',
      '<ol><li>a</li><li>b</li><li>new</li></ol>',
    ],
    [
      'an item that one user ticks while the other deletes it',
      '<ul><li data-list="unchecked">a</li><li data-list="unchecked">b</li></ul>',
      '<ul><li data-list="checked">a</li><li data-list="unchecked">b</li></ul>',
      '<ul><li data-list="unchecked">b</li></ul>',
      '<ul><li data-list="unchecked">b</li></ul>',
    ],
    [
      'an item that one user turns into a paragraph while the other ticks the one below',
      '<ul><li data-list="unchecked">a</li><li data-list="unchecked">b</li></ul>',
      '<p>a</p><ul><li data-list="unchecked">b</li></ul>',
      '<ul><li data-list="unchecked">a</li><li data-list="checked">b</li></ul>',
      '<p>a</p><ul><li data-list="checked">b</li></ul>',
    ],
    [
      'a line that one user adds between similar lines, while the other changes one and deletes one',
      '<p>ask Ben about the bus</p><p>tell Ben about the tents</p><p>ask Anna</p>',
      '<p>ask Ben about the bus</p><p>tell Anna about the bus</p><p>tell Ben about the tents</p><p>ask Anna today</p>',
      '<p>ask Ben about the food</p><p>ask Anna</p>',
      '<p>ask Ben about the food</p><p>tell Anna about the bus</p><p>ask Anna today</p>',
    ],
    ['a word that both users have changed', '<p>plan</p>', '<p>plans</p>', '<p>planned</p>', '<p>planned plans</p>'],
    ['the first words that two users type in an empty note', '', 'mine', 'theirs', 'theirs mine'],
    [
      'a line that one user deletes while the other writes in it',
      '<p>a</p><p>b c</p>',
      '<p>a</p>',
      '<p>a</p><p>b new c</p>',
      '<p>a</p><p>b new c</p>',
    ],
    [
      'a change that the other text already contains',
      '<p>a</p>',
      '<p>a mine</p>',
      '<p>a mine</p><p>more</p>',
      '<p>a mine</p><p>more</p>',
    ],
    [
      'a change that the other text contains next to a second change',
      '<p>a</p>',
      '<p>a mine</p>',
      '<p>a theirs mine</p>',
      '<p>a theirs mine</p>',
    ],
    [
      'changes at different places of a Chinese sentence',
      '<p>我们去学校</p>',
      '<p>我们明天去学校</p>',
      '<p>我们去学校吧</p>',
      '<p>我们明天去学校吧</p>',
    ],
    [
      'words that both users have added to the end of a Chinese sentence',
      '<p>我们</p>',
      '<p>我们去</p>',
      '<p>我们都</p>',
      '<p>我们都去</p>',
    ],
    [
      'changes at the same place of a Chinese sentence',
      '<p>我去学校</p>',
      '<p>我去商店</p>',
      '<p>我去公园</p>',
      '<p>我去公园 我去商店</p>',
    ],
    [
      'a line that one user splits while the other makes a word bold',
      '<p>ab cd</p>',
      '<p>ab</p><p>cd</p>',
      '<p>ab <b>cd</b></p>',
      '<p>ab</p><p><b>cd</b></p>',
    ],
    [
      'a word that one user is still typing while the other writes behind it',
      '<p>I will br</p>',
      '<p>I will bring</p>',
      '<p>I will br the poles</p>',
      '<p>I will bring the poles</p>',
    ],
    [
      'a new item above an item that the other user unticks',
      '<ul><li data-list="checked">Tent</li></ul>',
      '<ul><li data-list="unchecked">New</li><li data-list="checked">Tent</li></ul>',
      '<ul><li data-list="unchecked">Tent</li></ul>',
      '<ul><li data-list="unchecked">New</li><li data-list="unchecked">Tent</li></ul>',
    ],
  ])('merges two versions of a note: %s', (_name, from, mine, theirs, joined) => {
    // Without the fourth argument, the change counts as sent for the first time. The result is
    // kept in a variable because it is the server's text in the second merge below.
    const text = mergeNoteTexts(from, mine, theirs);
    // The comparison treats a run of whitespace as one space, so a row doesn't fix how many spaces
    // the merge puts between joined words. Tags, attributes and the order of lines must match
    // exactly. In the second merge, `<p>a theirs mine</p>` must stay as it is and not become `a
    // theirs mine mine`.
    expect(text.replace(/\s+/g, ' ')).toBe(joined);
    // If a response was lost, a change may be merged a second time. That must not change the text again.
    expect(mergeNoteTexts(from, mine, text, true).trim()).toBe(text.trim());
  });

  // Both users change the markup around the same words here: one puts `b` into a nested list, the
  // other turns it into a checklist item. The words themselves are the same in all three texts.
  it('keeps a list item together that one user indents while the other makes a checklist of it and the line above', () => {
    // The closing tag belongs to this string but the opening one doesn't, so that the three
    // versions can put different tags in front of the same content.
    const item = 'b <strong>c</strong> d</li>';
    const indented = `<p>a</p><ul><li><ul><li>${item}</ul></li></ul>`;
    const ticked = `<ul><li data-list="unchecked">a</li><li data-list="unchecked">${item}</ul>`;
    // Only the content of the item is checked. The test accepts any list structure around it, but
    // fails if a list tag ends up between `b`, the bold `c` and `d`, or if the bold part is lost.
    expect(mergeNoteTexts(`<p>a</p><ul><li>${item}</ul>`, indented, ticked)).toContain('b <strong>c</strong> d');
  });

  // The state of an item is in its `data-list` attribute, not in its words, so a merge that
  // compared only words would miss the change. Both directions are needed because the added item
  // is `unchecked` in both rows: it has the old state of `Tent` in the first row and the new state
  // in the second.
  it.each([
    ['ticked', 'unchecked', 'checked'],
    ['unticked', 'checked', 'unchecked'],
  ])('an item can be %s while the other user adds one above it', (_name, before, after) => {
    const listOf = (...items: string[]) => `<ul>${items.join('')}</ul>`;
    // Only `Tent` starts with the state from the row. The cast to a pair is for the type checker,
    // because `map` returns an array of unknown length, whose elements may count as possibly
    // undefined.
    const [added, tent] = ['New', 'Tent'].map(
      (item) => `<li data-list="${item === 'New' ? 'unchecked' : before}">${item}</li>`,
    ) as [string, string];
    // `checked` is also a part of `unchecked`, but this replacement can't go wrong: when `before`
    // is `checked`, the item has no `un` in front of it, so the result is `unchecked` and not
    // `ununchecked`.
    const changed = tent.replace(before, after);
    const [one, other] = [listOf(changed), listOf(added, tent)];
    // The tick is the user's own change in the first merge and the colleague's in the second. The
    // two changes don't compete for a place, so the result must not depend on who saves last.
    const merged = [mergeNoteTexts(listOf(tent), one, other), mergeNoteTexts(listOf(tent), other, one)];
    expect(merged).toEqual([listOf(added, changed), listOf(added, changed)]);
  });

  // An item that is cut and pasted looks like a deletion at one place and an insertion at another.
  // The merge must see that both belong together, or the other user's tick or new word would stay
  // at the old place.
  it.each([
    ['ticks it', '<li data-list="checked">a b</li>'],
    ['writes in it', '<li data-list="unchecked">a new b</li>'],
  ])('moves an item that one user cuts and pastes while the other %s', (_case, changed) => {
    const listOf = (...items: string[]) => `<ul>${items.join('')}</ul>`;
    const [item, next] = ['a b', 'c'].map((text) => `<li data-list="unchecked">${text}</li>`) as [string, string];
    // `moved` has the old content at the new place, and `theirs` has the new content at the old
    // place. Neither text contains the expected combination.
    const [base, moved, theirs] = [listOf(item, next), listOf(next, item), listOf(changed, next)];
    // The position comes from one user and the content from the other. The item must also appear
    // only once: keeping the edited item and adding the pasted one would give `a new b`, `c`, `a
    // b`.
    expect(mergeNoteTexts(base, moved, theirs)).toBe(listOf(next, changed));
    expect(mergeNoteTexts(base, theirs, moved)).toBe(listOf(next, changed));
  });

  // Bullets occur in two forms: as plain items of a `ul`, and as items of an `ol` that are marked
  // with `data-list="bullet"`. Moved items must be recognised in both.
  it.each([
    ['ul', '<li>'],
    ['ol', '<li data-list="bullet">'],
  ])('keeps a name behind its task while a colleague sorts the list: %s, %s', (list, tag) => {
    const listOf = (...items: string[]) => `<${list}>${items.map((item) => `${tag}${item}</li>`).join('')}</${list}>`;
    const base = listOf('Tents', 'Lamps', 'Stoves', 'Ropes');
    const named = listOf('Tents (Ann)', 'Lamps', 'Stoves', 'Ropes');
    // Sorting swaps the first and the last item, while `Lamps` and `Stoves` keep their places. The
    // name written in the first item must therefore end up in the fourth. If it went by position,
    // it would stand behind `Ropes`.
    const sorted = listOf('Ropes', 'Lamps', 'Stoves', 'Tents');
    const merged = listOf('Ropes', 'Lamps', 'Stoves', 'Tents (Ann)');
    expect([mergeNoteTexts(base, named, sorted), mergeNoteTexts(base, sorted, named)]).toEqual([merged, merged]);
  });

  // New lines at the end of a section also stand directly above whatever follows. The merge has to
  // attach them to the section above, because that is the one that moves away.
  it.each(['up', 'down'])('keeps new lines in their section while a colleague moves this section %s', (direction) => {
    const sales = '<h2>Sales</h2><p>Numbers</p><p>Prices</p>';
    const website = '<h2>Website</h2><p>Basket</p><p>Photos</p>';
    const [poles, written] = ['<h2>Poles</h2><p>Delay</p><p>Costs</p>', '<p>They arrive on Friday</p><p>Ann calls</p>'];
    // The section starts at the end opposite to its target: last if it moves up, first if it moves
    // down. In the first case the new lines end the note, in the second they stand right above the
    // heading `Sales`.
    const base = direction === 'up' ? sales + website + poles : poles + sales + website;
    const mine = base.replace(poles, poles + written);
    // The same arrangement is built twice: with the old section it is the colleague's text, and
    // with the two new lines it is the expected result. The two can therefore differ only in these
    // lines.
    const [theirs, merged] = [poles, poles + written].map((section) =>
      direction === 'up' ? section + sales + website : sales + website + section,
    ) as [string, string];
    expect(mergeNoteTexts(base, mine, theirs)).toBe(merged);
  });

  // This is the counterpart to the moved sections above. There, new lines follow their section;
  // here, the line directly above the new one moves away alone, and the new line must not follow
  // it.
  it('keeps a new task in its section while a colleague moves the task above it to a new section', () => {
    const [tasks, bus, call, costs] = [
      '<h2>Tasks</h2><p>Buy tents</p>',
      '<p>Book the bus</p>',
      '<p>Call Tom</p>',
      '<h2>Costs</h2><p>900</p>',
    ];
    // The moved task is the only line below the new heading, so a merge that placed `Call Tom`
    // simply behind `Book the bus` would list an open task under `Done`.
    const done = `<h2>Done</h2>${bus}`;
    // `Call Tom` ends up below `Buy tents`, the nearest line above it that is still in the
    // section.
    expect(mergeNoteTexts(tasks + bus + costs, tasks + bus + call + costs, tasks + costs + done)).toBe(
      tasks + call + costs + done,
    );
  });

  // Unlike the new task in the test before, a sub-item belongs to the line above it and has to
  // move with it.
  it('keeps a new sub-item below its item while a colleague moves this item', () => {
    const list = (...items: string[]) => `<ul>${items.map((item) => `<li>${item}</li>`).join('')}</ul>`;
    // The nested list stands inside the item, behind its word, so `food` can be passed to `list`
    // like the text of any other item.
    const food = `Food${list('Bread')}`;
    const merged = mergeNoteTexts(
      list('Tents', 'Lamps', 'Food', 'Maps'),
      list('Tents', 'Lamps', food, 'Maps'),
      list('Food', 'Tents', 'Lamps', 'Maps'),
    );
    // `Food` was the third item and is now the first. `Bread` must be in it, and not between
    // `Lamps` and `Maps`, where it was written.
    expect(merged).toBe(list(food, 'Tents', 'Lamps', 'Maps'));
  });

  it('does not double a line that both users have moved to different positions', () => {
    const [tents, lamps, stoves, ropes] = ['Tents', 'Lamps', 'Stoves', 'Ropes'].map((item) => `<p>${item}</p>`);
    // The user moves `Tents` from the first to the second place, the colleague moves it to the
    // last. If both were taken as insertions, the line would appear twice.
    const [mine, theirs] = [`${lamps}${tents}${stoves}${ropes}`, `${lamps}${stoves}${ropes}${tents}`];
    // Of two competing moves, the one in the third argument wins, so the text there stays
    // unchanged.
    expect(mergeNoteTexts(`${tents}${lamps}${stoves}${ropes}`, mine, theirs)).toBe(theirs);
  });

  it('deletes a line that one user has deleted while the other has moved the line below it up', () => {
    const [deleted, next] = ['<p>a</p>', '<p>b</p>'];
    // The colleague's text can be read in two ways, as `b` moved up or as `a` moved down. In both
    // cases the deletion must win: a new position doesn't save a deleted line, whereas new words
    // in it would.
    expect(mergeNoteTexts(`${deleted}${next}`, next, `${next}${deleted}`)).toBe(next);
  });

  it('adds only the missing lines if a text is sent again after a colleague has changed one of its lines', () => {
    const [list, milk, bread, tea] = ['List', 'Milk', 'Bread', 'Tea'].map((item) => `<p>${item}</p>`);
    // The server already has `Bread` from this change, but `Tea` stands where `Milk` was. The last
    // argument tells the merge that the text may have arrived before, so it has to look for lines
    // that are already there.
    const text = mergeNoteTexts(`${list}`, `${list}${milk}${bread}`, `${list}${tea}${bread}`, true);
    // `Bread` isn't added again and `Tea` stays. `Milk` comes back below them, not at its former
    // place above `Bread`.
    expect(text).toBe(`${list}${tea}${bread}${milk}`);
  });

  it('does not double a new line if a text is sent again that has also replaced the line above it', () => {
    const [list, milk, bread, tea] = ['List', 'Milk', 'Bread', 'Tea'].map((item) => `<p>${item}</p>`);
    // The user has replaced `Milk` with `Tea` and added `Bread`. The other text has the new line
    // but still the old one above it, so only half of the change is left to do: `Milk` becomes
    // `Tea`, and `Bread` must not appear a second time.
    const text = mergeNoteTexts(`${list}${milk}`, `${list}${tea}${bread}`, `${list}${milk}${bread}`, true);
    expect(text).toBe(`${list}${tea}${bread}`);
  });

  // In these rows, the line below which both users write is the user's own. This changes the
  // order: `two` goes directly below `Robin: one`, before the colleague's line. If the user has
  // also begun a new section there, the colleague's line goes first, because it would otherwise
  // end up below the heading `Costs`.
  it.each([
    [
      'keeps the lines of each user together if both write below the last line',
      '<p>Robin: one</p>',
      '<p>Robin: one</p><p>two</p>',
      '<p>Robin: one</p><p>Lena: one</p>',
      '<p>Robin: one</p><p>two</p><p>Lena: one</p>',
    ],
    [
      'keeps the lines of each user together if both write in an empty line',
      '<p>Robin: one</p><p></p>',
      '<p>Robin: one</p><p>two</p>',
      '<p>Robin: one</p><p>Lena: one</p>',
      '<p>Robin: one</p><p>two</p><p>Lena: one</p>',
    ],
    [
      'keeps a new line in its section if the user has written a line and a new section at the same position',
      '<p>Robin: one</p>',
      '<p>Robin: one</p><p>two</p><h2>Costs</h2><p>900</p>',
      '<p>Robin: one</p><p>Lena: one</p>',
      '<p>Robin: one</p><p>Lena: one</p><p>two</p><h2>Costs</h2><p>900</p>',
    ],
    [
      'puts the next line below both parts of the line above if a colleague has split and edited that line',
      '<p>We need tents and food</p>',
      '<p>We need tents and food</p><p>Call Tom</p>',
      '<p>We need tents soon</p><p>Also we need food</p>',
      '<p>We need tents soon</p><p>Also we need food</p><p>Call Tom</p>',
    ],
    [
      'adds no empty lists between new lines if a colleague has turned the line above into a list item',
      '<p>Food</p>',
      '<p>Food</p><p>one</p><p>two</p>',
      '<ul><li>Food</li></ul>',
      '<ul><li>Food</li></ul><p>one</p><p>two</p>',
    ],
    [
      'keeps a new list item above a heading with which a colleague has divided the list',
      '<ul><li>Tents</li><li>Lamps</li></ul>',
      '<ul><li>Tents</li><li>Ropes</li><li>Lamps</li></ul>',
      '<ul><li>Tents</li></ul><h2>Later</h2><ul><li>Lamps</li></ul>',
      '<ul><li>Tents</li><li>Ropes</li></ul><h2>Later</h2><ul><li>Lamps</li></ul>',
    ],
    [
      'keeps a list below its first line if a colleague has added a line there',
      '<p>Robin:</p>',
      '<p>Robin:</p><ul><li>tents</li></ul>',
      '<p>Robin:</p><p>Lena:</p>',
      '<p>Robin:</p><ul><li>tents</li></ul><p>Lena:</p>',
    ],
    [
      "keeps a colleague's list together if the user has written a line below its first item",
      '<p>Food</p>',
      '<p>Food</p><p>Call Tom</p>',
      '<ul><li>Food</li><li>Tents</li></ul>',
      '<ul><li>Food</li><li>Tents</li></ul><p>Call Tom</p>',
    ],
  ])('below a line of the user: %s', (_name, own, mine, theirs, merged) => {
    // With an empty text as the state before, all of `own` counts as written by the user. This
    // must happen before the merge, which has no argument for the author of a line and depends on
    // what was remembered.
    rememberOwnLines('', own);
    expect(mergeNoteTexts(own, mine, theirs)).toBe(merged);
  });

  it('puts an answer above the next question, whichever of the two users saves last', () => {
    const [question, answer, next] = ['<p>Who has the keys?</p>', '<p>Tom</p>', '<p>Who drives?</p>'];
    // Nothing has been remembered yet, so the question doesn't count as the user's own line. The
    // user's answer goes directly below it, above the colleague's next question.
    expect(mergeNoteTexts(question, question + answer, question + next)).toBe(question + answer + next);
    // From here on, the question counts as the user's own. This line must stay below the first
    // merge, which would otherwise run with the wrong author.
    rememberOwnLines('', question);
    // The roles are swapped: now the colleague has answered and the user has written the next
    // question. The result is the same, so the answer doesn't move when the other user saves last.
    expect(mergeNoteTexts(question, question + next, question + answer)).toBe(question + answer + next);
  });

  it.each([
    ['the user has written the next item', false],
    ['a colleague has written the next item', true],
  ])('keeps sub-items below their item if %s meanwhile', (_name, isOther) => {
    const list = (...items: string[]) => `<ul>${items.map((item) => `<li>${item}</li>`).join('')}</ul>`;
    const food = `Food${list('Bread')}`;
    const [one, other] = [list('Food', 'Tents'), list(food)];
    // `Food` is remembered only if the user goes on with the list. In the other case, the user
    // writes below an item that doesn't count as an own line.
    if (!isOther) rememberOwnLines('', list('Food'));
    // `one` has the next item and `other` has the sub-item. The flag decides which of them is the
    // user's text, while the expected list is the same for both.
    const [mine, theirs] = isOther ? [other, one] : [one, other];
    expect(mergeNoteTexts(list('Food'), mine, theirs)).toBe(list(food, 'Tents'));
  });

  it('keeps a word in its row of a table if a colleague writes in the same row and adds another one below it', () => {
    // The row's id is on its cells, not on the `tr`. Cells with the same `data-row` value belong
    // together, even if they are empty and have no words by which they could be told apart.
    const row = (id: string, ...cells: string[]) =>
      `<tr>${cells.map((cell) => `<td data-row="${id}">${cell}</td>`).join('')}</tr>`;
    const table = (...rows: string[]) => `<table><tbody>${rows.join('')}</tbody></table>`;
    const mine = table(row('row-a', 'Friday', '', 'Karla'));
    // The colleague fills the second cell of the first row, next to the one in which the user
    // writes, and adds a row that also ends with an empty cell. `Karla` could wrongly land there
    // if only the position from the end counted.
    const theirs = table(row('row-a', 'Friday', 'Ines', ''), row('row-b', 'Saturday', 'Tom', ''));
    const merged = table(row('row-a', 'Friday', 'Ines', 'Karla'), row('row-b', 'Saturday', 'Tom', ''));
    expect(mergeNoteTexts(table(row('row-a', 'Friday', '', '')), mine, theirs)).toBe(merged);
  });

  it('keeps a table that one user pastes above another one while a colleague deletes the old one', () => {
    const table = (id: string, cell: string) =>
      `<table><tbody><tr><td data-row="${id}">${cell}</td></tr></tbody></table>`;
    const [added, deleted] = [table('row-a', 'Tents'), table('row-b', 'Lamps')];
    // The new table stands directly above the old one, at the place where the colleague deletes,
    // and both have the same structure. The merge must not take the new table for the deleted one.
    const text = mergeNoteTexts(`<p>a</p>${deleted}`, `<p>a</p>${added}<p></p>${deleted}`, '<p>a</p><p></p>');
    // The new table must survive as one piece, with its tags and its row id. The test leaves open
    // what else the text contains.
    expect(text).toContain(added);
  });

  it('does not double an item if a colleague has pasted a very long text into the list meanwhile', () => {
    const list = (item: string) => `<ul><li>${item}</li></ul>`;
    // This makes a single paragraph of 5000 words, or 25,000 characters, between the two items,
    // which were neighbours in the starting text.
    const pasted = `<p>${'word '.repeat(5000)}</p>`;
    const theirs = `<h2>Buy</h2><p>Today</p>${list('Milk')}${pasted}${list('Bread')}`;
    const text = mergeNoteTexts(
      '<h2>Buy</h2><ul><li>Milk</li><li>Bread</li></ul>',
      `<h2>Buy</h2>${list('Milk')}`,
      theirs,
    );
    // Splitting at a word gives one part more than the word occurs, so two parts mean that `Milk`
    // is there exactly once. A lost item would give one part, a doubled one three.
    expect(text.split('Milk')).toHaveLength(2);
  });

  it('merges long texts quickly, even when almost every word has changed', () => {
    // A text has 2000 lines of 12 words, so 24,000 words. The line number is part of the word, for
    // example `mine7`, so no word occurs in two lines, and the three texts have no words in
    // common. The merge finds hardly anything to align.
    const long = (word: string) =>
      Array.from({ length: 2000 }, (_, line) => `<p>${`${word}${line} `.repeat(12)}</p>`).join('');
    // No time is measured here. The test runner's time limit for a single test is what makes a
    // slow merge fail.
    const joined = mergeNoteTexts(long('a'), long('mine'), long('theirs'));
    // Lines are counted from 0, so 1999 is the last one. Finding it from both users shows that
    // neither text was cut off or dropped to save time.
    expect(joined).toContain('mine1999');
    expect(joined).toContain('theirs1999');
  });
});
