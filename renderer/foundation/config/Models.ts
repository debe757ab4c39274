/*
 * Bundles `Conf` and `AppNav` in one object for shared access.
 */
import { AppNav } from '../session/AppNav';
import { Conf } from './Conf';

export const Models = { Conf, AppNav };
