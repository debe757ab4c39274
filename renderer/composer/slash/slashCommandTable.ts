export interface SlashCommandEntry {
  name: 'status' | 'remind' | 'mute' | 'unmute';
  /** Arguments shown beside the command: a translation key, or a text such as "20m | 1h". */
  argsKey?: string;
  descriptionKey: string;
  /** True when the command needs no arguments. */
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
