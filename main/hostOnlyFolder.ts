import { join } from 'node:path';
import { app } from 'electron';

/** The folder for data that pages must not read or write. */
export const hostOnlyFolder = (): string => join(app.getPath('userData'), 'Host');
