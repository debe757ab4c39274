const RATE = 8000;

/** Creates a WAV file. The tone gets louder and quieter once a second, so that its waveform has a visible shape. */
export function writeHum(seconds: number): Buffer {
  const length = seconds * RATE;
  const file = Buffer.alloc(44 + length);
  file.write('RIFF', 0);
  file.writeUInt32LE(36 + length, 4);
  file.write('WAVEfmt ', 8);
  file.writeUInt32LE(16, 16);
  // The sound is uncompressed and mono, with 8 bits per sample.
  file.writeUInt16LE(1, 20);
  file.writeUInt16LE(1, 22);
  file.writeUInt32LE(RATE, 24);
  file.writeUInt32LE(RATE, 28);
  file.writeUInt16LE(1, 32);
  file.writeUInt16LE(8, 34);
  file.write('data', 36);
  file.writeUInt32LE(length, 40);
  for (let sample = 0; sample < length; sample += 1) {
    const time = sample / RATE;
    const loudness = 30 * Math.sin(Math.PI * (time % 1)) ** 2;
    file[44 + sample] = 128 + Math.round(loudness * Math.sin(2 * Math.PI * 220 * time));
  }
  return file;
}
