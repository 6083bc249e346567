/**
 * Stands for `zustand` in the tests. The test files of a worker share its stores: what a file leaves in one, such as the
 * cart's member, would change the tests of the next.
 */
import { create as createHook } from 'zustand/react';
import { createStore as createPlain, type StateCreator, type StoreApi } from 'zustand/vanilla';

export * from 'zustand/react';
export * from 'zustand/vanilla';

const stores = new Set<StoreApi<unknown>>();

/** Like the package's own, which also take the state in a second call: `create<State>()(creator)`. */
const registering = <Create extends (creator: StateCreator<unknown>) => StoreApi<unknown>>(make: Create) => {
  const register = (creator: StateCreator<unknown>) => {
    const store = make(creator);
    stores.add(store);
    return store;
  };
  return (creator?: StateCreator<unknown>) => (creator ? register(creator) : register);
};

export const create = registering(createHook) as typeof createHook;
export const createStore = registering(createPlain) as typeof createPlain;

export function resetStores(): void {
  for (const store of stores) store.setState(store.getInitialState(), true);
}
