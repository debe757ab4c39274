export interface RefusableEvent {
  defaultPrevented: boolean;
  preventDefault(): void;
}

/** The first argument of every listener; listeners may refuse what it announces. */
export function createEvent<Extra extends object>(extra: Extra = {} as Extra): RefusableEvent & Extra {
  return {
    ...extra,
    defaultPrevented: false,
    preventDefault() {
      this.defaultPrevented = true;
    },
  };
}
