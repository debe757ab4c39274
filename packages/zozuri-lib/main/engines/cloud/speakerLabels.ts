const LETTERS = 26;

const letter = (place: number) => String.fromCharCode('A'.charCodeAt(0) + place);

/** Returns the label for the speaker with this index: "A" to "Z", then "AA", "AB" and so on to "ZZ". */
function labelAt(place: number): string {
  if (place < LETTERS) return letter(place);
  const pair = (place - LETTERS) % (LETTERS * LETTERS);
  return letter(Math.floor(pair / LETTERS)) + letter(pair % LETTERS);
}

/** Returns a function that labels speakers with letters, in the order in which they are first heard. */
export function createSpeakerLabels() {
  const labels = new Map<string, string>();
  /**
   * Returns the speaker's label. After a reconnect, the same `speaker` can mean somebody else, unless `speakerSet` is
   * also the same.
   */
  return (connection: number, speaker: unknown, speakerSet: unknown): string => {
    const set = typeof speakerSet === 'string' && speakerSet ? speakerSet : `leg${connection}`;
    const key = `${set}\0${speaker}`;
    const label = labels.get(key) ?? labelAt(labels.size);
    labels.set(key, label);
    return label;
  };
}
