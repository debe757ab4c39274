import { prepareHost } from './startup/prepareHost';

// The rest of the host is imported only after `prepareHost` has begun to start Chromium, so that both load at the same
// time.
if (prepareHost()) {
  const { startHost } = await import('./startup/startHost');
  startHost();
}
