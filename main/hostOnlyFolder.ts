import { join } from 'node:path';
import { app } from 'electron';

/** Where the host keeps what no page may read or write. */
export const hostOnlyFolder = (): string => join(app.getPath('userData'), 'Host');
