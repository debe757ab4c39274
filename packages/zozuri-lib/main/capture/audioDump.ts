/*
 * Stores the sound of a capture as two raw files, one per source, in a folder of its own. The
 * folder and both streams are opened up front, so a write only has to pick the stream by its
 * source. Later write errors are logged and don't reach the capture.
 */
import { createWriteStream, mkdirSync, type WriteStream } from 'node:fs';
import { join } from 'node:path';
import { app } from 'electron';
import { messageOf } from '../../../../common/messageOf';
import type { SoundSource } from '../../../../common/zozuri/zozuriRecords';
import type { LibraryLog } from '../libraryLog';

interface AudioDump {
  write(source: SoundSource, sound: Uint8Array): void;
  close(): void;
}

/**
 * Saves the audio that is passed to the transcription, for debugging. Null when `ZOZURI_DEBUG_AUDIO_DUMP` isn't 1, or
 * when the folder for the files can't be created.
 */
export function openAudioDump(log: LibraryLog): AudioDump | null {
  if (process.env.ZOZURI_DEBUG_AUDIO_DUMP !== '1') return null;
  try {
    // Colons aren't allowed in Windows file names, so a time such as 10:20:30.123Z becomes
    // 10-20-30-123Z.
    const folder = join(app.getPath('userData'), 'zozuri-debug', new Date().toISOString().replace(/[:.]/g, '-'));
    mkdirSync(folder, { recursive: true });
    const files = { mic: openFile(folder, 'mic', log), system: openFile(folder, 'system', log) };
    log.info(`[zozuri] [diag] audio dump → ${folder}`);
    return {
      write: (source, sound) => void files[source].write(sound),
      close() {
        files.mic.end();
        files.system.end();
      },
    };
  } catch (error) {
    log.error(`[zozuri] [diag] audio dump failed: ${messageOf(error)}`);
    return null;
  }
}

function openFile(folder: string, source: SoundSource, log: LibraryLog): WriteStream {
  const file = createWriteStream(join(folder, `${source}-16k-s16le.raw`));
  // A stream reports errors after `openAudioDump` has returned, outside its `try`. Without this
  // listener, Node would throw them as uncaught exceptions.
  return file.on('error', (error) => log.error(`[zozuri] [diag] audio dump failed: ${messageOf(error)}`));
}
