import { startHost } from './startup/startHost';

startHost();
