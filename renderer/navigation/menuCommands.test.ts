/*
 * Checks that a menu command and its handler find each other in either order, that a waiting
 * command expires, and that an old handler can't unregister its successor.
 */
import { expect, it, vi } from 'vitest';
import { deliverMenuCommand, registerMenuCommandHandler } from './menuCommands';

it('runs a menu command as soon as its panel has loaded, unless loading takes too long', () => {
  const run = vi.fn();
  deliverMenuCommand('find', 0);
  // Replaces the time of the first delivery: 4000 - 1000 = 3000 ms is just within the limit, but
  // 4000 - 0 would be too late.
  deliverMenuCommand('find', 1000);
  const end = registerMenuCommandHandler('find', run, 4000);
  expect(run).toHaveBeenCalledTimes(1);
  end();
  deliverMenuCommand('find', 5000);
  // The command has waited 9000 - 5000 = 4000 ms, so it is dropped, but the handler stays
  // registered for the next one.
  registerMenuCommandHandler('find', run, 9000);
  expect(run).toHaveBeenCalledTimes(1);
  deliverMenuCommand('find');
  expect(run).toHaveBeenCalledTimes(2);
});

it('a menu command still reaches the newer of two panels after the older one has closed', () => {
  const [older, newer] = [vi.fn(), vi.fn()];
  const endOlder = registerMenuCommandHandler('next', older);
  registerMenuCommandHandler('next', newer);
  endOlder();
  deliverMenuCommand('next');
  expect([older.mock.calls.length, newer.mock.calls.length]).toEqual([0, 1]);
});
