export interface CancelableEvent {
  defaultPrevented: boolean;
  preventDefault(): void;
}

/** Returns the event object that listeners receive as their first argument. They can call its `preventDefault`. */
export function createEvent<Extra extends object>(extra: Extra = {} as Extra): CancelableEvent & Extra {
  return {
    ...extra,
    defaultPrevented: false,
    preventDefault() {
      this.defaultPrevented = true;
    },
  };
}
