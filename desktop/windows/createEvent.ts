export interface RefusableEvent {
  defaultPrevented: boolean;
  preventDefault(): void;
}

/** Returns the first argument for event listeners, which can call its `preventDefault`. */
export function createEvent<Extra extends object>(extra: Extra = {} as Extra): RefusableEvent & Extra {
  return {
    ...extra,
    defaultPrevented: false,
    preventDefault() {
      this.defaultPrevented = true;
    },
  };
}
