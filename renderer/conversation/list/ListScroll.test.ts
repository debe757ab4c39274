// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import { addChats, updateChat } from '../../chats/lifecycle/chatUpdates';
import { recordPress } from '../../foundation/inputGuard/pointerActivity';
import { store } from '../../foundation/store/store';
import type { Chat } from '../../server/chatAdapters/records';
import { aChat } from '../../server/chatAdapters/testRecords';
import * as history from '../history/loadHistory';
import { ListScroll } from './ListScroll';
import { distanceToEnd, toScrolledChat } from './scrollPositions';
import type { DrawnRows } from './useDrawnRows';

/** Creates a fake scrolling element. Like a real one, it can't be scrolled beyond its end. */
function makeBox() {
  // The value is limited only when it is set, at first to 2000 - 500 = 1500. A later change of a
  // height doesn't move it, so the tests set `scrollTop` themselves where a browser would scroll.
  let top = 0;
  const box = {
    clientHeight: 500,
    clientWidth: 900,
    scrollHeight: 2000,
    get scrollTop() {
      return top;
    },
    set scrollTop(wanted: number) {
      top = Math.min(wanted, box.scrollHeight - box.clientHeight);
    },
  };
  return box;
}

/**
 * Starts at scroll position 1500 with the end held, and records the sizes that `settle` later
 * compares with. `rows` lacks `fillView` and `followScroll`, so tests that call `follow` or
 * `onScroll` must add them first.
 */
const openAtEnd = () => {
  const box = makeBox();
  const rows = { box: { current: box }, topRow: () => null, range: { first: 0 } } as unknown as DrawnRows;
  const scroll = new ListScroll('1', toScrolledChat(aChat()), store, () => {});
  scroll.goToEnd(rows);
  return { box, scroll, rows, settle: () => scroll.settle(rows) };
};

it('keeps the list at its end when a sent image moves from the composer to the messages', () => {
  const { box, scroll, settle } = openAtEnd();
  scroll.noteHand();
  // `clientHeight` is assigned first, so 1500 is cut to 2000 - 600 = 1400. Right after `noteHand`,
  // this looks like scrolling up, but the higher box makes `isOtherBox` true, and `settle` keeps
  // the end.
  Object.assign(box, { clientHeight: 600, scrollTop: 1500 });
  box.scrollHeight = 2350;
  settle();
  expect(distanceToEnd(box)).toBe(0);
});

it('keeps the list at its end when the window gets narrower and images above shrink', () => {
  const { box, scroll, settle } = openAtEnd();
  scroll.noteHand();
  // `isHigher` is true here too: 1480 is less than 1500 - 1.5, and the content has not shrunk.
  // Only the changed width tells `settle` that the user has not scrolled.
  Object.assign(box, { clientWidth: 600, scrollTop: 1480 });
  box.scrollHeight = 2040;
  settle();
  expect(distanceToEnd(box)).toBe(0);
});

it('keeps the list at its end when the last row grows and the rows above are smaller than estimated', () => {
  const { box, settle } = openAtEnd();
  // Without `noteHand`, no input is recorded, so even a move from 1500 to 1200 doesn't count as
  // the user's.
  box.scrollTop = 1200;
  box.scrollHeight = 2010;
  settle();
  expect(distanceToEnd(box)).toBe(0);
});

it('does not follow new messages while the menu of a row is open, but scrolls to the end afterwards', () => {
  const { box, scroll, rows, settle } = openAtEnd();
  // `topRow` returns null here, so nothing is held and `settle` doesn't move the list.
  // `followsEnd` remembers the end, and `release` returns to it.
  const release = scroll.holdStill(() => rows);
  box.scrollHeight = 2100;
  settle();
  expect(distanceToEnd(box)).toBe(100);
  release();
  expect(distanceToEnd(box)).toBe(0);
});

it('shows no badge for new messages while the user is selecting text at the end of the list', async () => {
  const before = aChat({ id: '1', messageIds: ['1_1'] });
  store.dispatch(addChats({ 1: before }));
  const { box, scroll, rows } = openAtEnd();
  Object.assign(rows, { fillView() {} });
  const release = scroll.holdStill(() => rows);
  // The height grows only after each `follow`, so the second round is the first to measure 300
  // pixels below the view, and the third uses this in `take`. There, `followsEnd` must prevent the
  // badge.
  for (const messageIds of [['1_1'], ['1_1', '1_2'], ['1_1', '1_2', '1_3']]) {
    scroll.follow(rows, toScrolledChat({ ...before, messageIds }));
    box.scrollHeight += 300;
  }
  // `changeLater` saves in a timer that was set before this one, so the chat is already updated
  // when the check runs.
  await new Promise((resolve) => setTimeout(resolve));
  expect(store.getState().chats.byId.get('1')?.isShowNewMessageText).toBeFalsy();
  release();
});

it('does not return to the end of the list when the user has scrolled up', () => {
  const { box, scroll, settle } = openAtEnd();
  // Unlike in the tests above, the box keeps its size, so a recent input and a smaller `scrollTop`
  // together release the end.
  scroll.noteHand();
  box.scrollTop = 1200;
  box.scrollHeight = 2350;
  settle();
  expect(box.scrollTop).toBe(1200);
});

it('ignores a click on a button that a new message has just moved below the pointer', () => {
  document.body.innerHTML = '<p id="1_8"><button>Like</button></p><p id="1_9"><button>Like</button></p>';
  const [aimedAt, hit] = document.querySelectorAll('button');
  for (const [at, row] of document.querySelectorAll('p').entries()) {
    // The bottoms are 460 and 500, so the new row has pushed the others up by 40 pixels. For a
    // click at 490, `isMisplaced` looks at 490 - 40 = 450, where `aimedAt` is now.
    row.getBoundingClientRect = () => ({ bottom: 460 + 40 * at }) as DOMRect;
  }
  document.elementFromPoint = (_x, y) => (y > 460 ? hit : aimedAt) ?? null;
  const { scroll, rows } = openAtEnd();
  Object.assign(rows, { fillView() {} });
  const isIgnored = (target?: Element, timeStamp = performance.now()) => {
    const click = { target, clientX: 9, clientY: 490, detail: 1, timeStamp } as unknown as MouseEvent;
    recordPress(click);
    return scroll.isMisplaced(click);
  };
  scroll.follow(rows, toScrolledChat(aChat({ messageIds: ['1_8'] })));
  expect(isIgnored(hit)).toBe(false);
  scroll.follow(rows, toScrolledChat(aChat({ messageIds: ['1_8', '1_9'] })));
  expect([isIgnored(hit), isIgnored(aimedAt), isIgnored(hit, performance.now() + 1000)]).toEqual([true, false, false]);
});

it('restores the scroll position when the user returns to the chat', () => {
  store.dispatch(addChats({ 1: aChat({ id: '1', messageIds: ['1_1', '1_2'] }) }));
  const { box, scroll, rows } = openAtEnd();
  Object.assign(rows, { topRow: () => ({ id: '1_1', below: 20 }), followScroll() {} });
  box.scrollTop = 700;
  scroll.onScroll(rows);
  // Stores 700 as `lastScrollTop`. Any value above 0 lets the next `ListScroll` read the row that
  // `onScroll` has saved.
  scroll.leave();
  const chat = toScrolledChat(store.getState().chats.byId.get('1') as Chat);
  expect(new ListScroll('1', chat, store, () => {}).startKey(chat)).toBe('1_1');
});

it('scrolls to the first new message when the chat is opened again, even if the user had scrolled before', () => {
  const { box, scroll, rows } = openAtEnd();
  Object.assign(rows, { followScroll() {}, fillView() {} });
  box.scrollTop = 700;
  scroll.onScroll(rows);
  const message = document.body.appendChild(document.createElement('p'));
  message.id = '1_1';
  // The row moves against `scrollTop`, as in a real list. At 700, its top is -400. To bring it to
  // 48, `settle` adds -400 - 48 = -448, which gives 252.
  message.getBoundingClientRect = () => ({ top: 300 - box.scrollTop }) as DOMRect;
  Object.assign(box, { getBoundingClientRect: () => ({ top: 0 }) });
  const opened = { isDirty: false, landOnAnchorPending: true, newMessagesLineId: '1_1', newMessagesAbove: 1 };
  scroll.follow(rows, { ...toScrolledChat(aChat({ messageIds: ['1_1'] })), ...opened });
  expect(box.scrollTop).toBe(300 - 48);
});

it('stays at a message that was opened just above the end of the list', async () => {
  const before = aChat({ id: '1', messageIds: ['1_50', '1_60'], messageIdInView: '1_60' });
  store.dispatch(addChats({ 1: before }));
  const { box, scroll, rows } = openAtEnd();
  Object.assign(rows, { fillView() {} });
  const message = document.body.appendChild(document.createElement('p'));
  message.id = '1_50';
  message.getBoundingClientRect = () => ({ top: 1450 - box.scrollTop }) as DOMRect;
  Object.assign(box, { getBoundingClientRect: () => ({ top: 0 }) });
  store.dispatch(updateChat({ id: '1', messageIdInView: '1_50', highlightMessageId: '1_50' }));
  const follow = () => scroll.follow(rows, toScrolledChat(store.getState().chats.byId.get('1') as Chat));
  follow();
  expect(box.scrollTop).toBe(1450 - 48);
  // 1402 is 98 pixels above the end, which still counts as near. After 200 ms, `restAtEnd`
  // therefore sets `messageIdInView` to the last message, and the second `follow` must not take
  // this for a jump.
  await vi.waitFor(() => expect(store.getState().chats.byId.get('1')?.messageIdInView).toBe('1_60'));
  follow();
  expect(box.scrollTop).toBe(1450 - 48);
});

// At the top, the browser doesn't keep them in place. Just below it, the browser fails if the first message loses its
// author's name.
it.each([0, 28])('at scroll position %i, the messages stay in place when older ones are added above', (start) => {
  document.body.replaceChildren();
  const { box, scroll, rows } = openAtEnd();
  const message = document.body.appendChild(document.createElement('p'));
  message.id = '1_5';
  // Content added above moves the row down. With 700 pixels more, its top is 752 - `start` instead
  // of the saved 52 - `start`, so `holdIfPushed` holds the row and `settle` adds 700.
  message.getBoundingClientRect = () => ({ top: 52 + box.scrollHeight - 2000 - box.scrollTop }) as DOMRect;
  Object.assign(box, { getBoundingClientRect: () => ({ top: 0 }) });
  Object.assign(rows, { followScroll() {}, fillView() {}, topRow: () => ({ id: '1_5', below: 52 - start }) });
  scroll.follow(rows, toScrolledChat(aChat({ messageIds: ['1_5'] })));
  box.scrollTop = start;
  scroll.onScroll(rows);
  box.scrollHeight += 700;
  scroll.follow(rows, toScrolledChat(aChat({ messageIds: ['1_4', '1_5'] })));
  expect(box.scrollTop).toBe(start + 700);
});

it('stays at the last read message while missed messages are loaded below it', () => {
  const { box, scroll, rows } = openAtEnd();
  const message = document.body.appendChild(document.createElement('p'));
  message.id = '1_7';
  message.getBoundingClientRect = () => ({ top: 1552 - box.scrollTop }) as DOMRect;
  Object.assign(box, { getBoundingClientRect: () => ({ top: 0 }) });
  Object.assign(rows, { fillView() {}, topRow: () => ({ id: '1_7', below: 52 }) });
  // This load never ends, so the second `follow` runs while `isPaging` is true. Before loading,
  // `loadFurther` holds the top row instead of the end, so the list stays at 1500, and 2700 - 1500
  // - 500 = 700 pixels remain.
  vi.spyOn(history, 'loadMoreHistoryDataAsync').mockReturnValueOnce(() => new Promise(() => {}));
  const chat = { ...toScrolledChat(aChat({ messageIds: ['1_7'] })), isDirty: false, isBottomScroll: true };
  scroll.follow(rows, chat);
  box.scrollHeight += 700;
  scroll.follow(rows, { ...chat, messageIds: ['1_7', '1_8'] });
  expect(distanceToEnd(box)).toBe(700);
});

it('when both older and newer messages are needed, loads both', async () => {
  // With 700 pixels of content in a box of 500, the start and the end are both less than 500
  // pixels away, so both loads are due.
  const box = Object.assign(makeBox(), { scrollHeight: 700 });
  const rows = {
    box: { current: box },
    range: { first: 0 },
    fillView() {},
    topRow: () => null,
  } as unknown as DrawnRows;
  let chat = {
    ...toScrolledChat(aChat()),
    isDirty: false,
    isTopScroll: true,
    isBottomScroll: true,
    messageIds: ['1_1'],
  };
  vi.spyOn(history, 'loadMoreHistoryDataAsync').mockImplementation((isNewer) => async () => {
    chat = { ...chat, [isNewer ? 'isBottomScroll' : 'isTopScroll']: false };
    // `isPaging` is still true at this point, so this `follow` starts no load. The newer messages
    // are requested when `loadFurther` continues after the older ones.
    scroll.follow(rows, chat);
  });
  const scroll = new ListScroll('1', chat, store, () => {});
  scroll.follow(rows, chat);
  await vi.waitFor(() => expect([chat.isTopScroll, chat.isBottomScroll]).toEqual([false, false]));
});
