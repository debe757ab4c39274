export interface SlashCommandEntry {
  name: 'status' | 'remind' | 'mute' | 'unmute';
  /** What may follow the name: a text's key, or the words themselves. */
  argsKey?: string;
  descriptionKey: string;
  /** Complete without anything after its name. */
  runsBare: boolean;
}

export const slashCommandTable: readonly SlashCommandEntry[] = [
  { name: 'status', argsKey: 'chat_slash_status_args', descriptionKey: 'chat_slash_status', runsBare: true },
  {
    name: 'remind',
    argsKey: '20m | 1h | 3h | tomorrow | monday',
    descriptionKey: 'chat_slash_remind',
    runsBare: false,
  },
  { name: 'mute', descriptionKey: 'chat_slash_mute', runsBare: true },
  { name: 'unmute', descriptionKey: 'chat_slash_unmute', runsBare: true },
];
