type AnyFunction = (...values: never[]) => unknown;

/** The connection between one of our own pages and the host, from the page's side. */
export interface PageLink {
  ask<Result = void>(name: string, ...values: unknown[]): Promise<Result>;
  /** Adds functions that the host can call in the page. */
  offer(functions: Record<string, AnyFunction>): void;
}

/**
 * Connects the page to the host, and turns off Chromium's own menus, shortcuts and zoom. This function is passed to the
 * page as a string, so it can't use imports or closures.
 */
export function startPageLink(): PageLink {
  const offered: Record<string, AnyFunction> = {};
  const waiting = new Map<number, { resolve: (value: never) => void; reject: (error: Error) => void }>();
  let lastId = 0;
  const page = window as unknown as {
    postToHost(text: string): void;
    callPage(name: string, values: never[]): unknown;
    respondToPage(id: number, value: never, error?: string): void;
  };
  page.callPage = (name, values) => offered[name]?.(...values);
  page.respondToPage = (id, value, error) => {
    const call = waiting.get(id);
    waiting.delete(id);
    if (error === undefined) call?.resolve(value);
    else call?.reject(new Error(error));
  };

  window.addEventListener('contextmenu', (event) => event.preventDefault());
  window.addEventListener('wheel', (event) => event.ctrlKey && event.preventDefault(), { passive: false });
  window.addEventListener('keydown', (event) => {
    const isCommand = event.ctrlKey || event.metaKey || event.altKey || /^F\d+$/.test(event.key);
    const isEditing = !event.altKey && /^([acvxyz]|Arrow\w+|Backspace|Delete|Home|End|Insert)$/i.test(event.key);
    if (isCommand && !isEditing) event.preventDefault();
  });

  return {
    ask: (name, ...values) =>
      new Promise((resolve, reject) => {
        waiting.set(++lastId, { resolve, reject });
        page.postToHost(JSON.stringify([lastId, name, values]));
      }),
    offer: (functions) => {
      Object.assign(offered, functions);
    },
  };
}
