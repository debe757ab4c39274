/** When more chats than this are cached, the worker deletes the oldest one before it stores another. */
export const MAX_CACHE_HISTORY_COUNT = 100;

const named = <Name extends string>(...names: Name[]) =>
  Object.fromEntries(names.map((name) => [name, name])) as { readonly [Key in Name]: Key };

export const historyMessageTypes = named(
  'HISTORY_GET_DATA',
  'HISTORY_GET_DATA_ALL',
  'HISTORY_SET_DATA',
  'HISTORY_DELETE_DB',
  'HISTORYDATA',
  'HISTORYALLDATA',
  'HISTORYCHATDELETE',
  'HISTORY_SET_CACHEDATA',
  'HISTORY_SET_DELETECACHEDATA',
  'HISTORY_SET_UPDATEMESSAGEID',
  'HISTORY_SET_UPDATEMESSAGE',
  'HISTORY_SET_UPDATEMESSAGEADDREACTION',
  'HISTORY_SET_UPDATEMESSAGEDELETEREACTION',
  'IDB_WORKER_LOG',
);

export const imageCacheMessageTypes = named(
  'IMAGE_CACHE_SET_DATA',
  'IMAGE_DATA',
  'IMAGE_GET_ALL_DATA',
  'IMAGE_ALL_DATA',
  'IMAGE_CLEAR_DATA',
  'IMAGE_REVOKE_URLS',
);
