/** Fills an empty database with the demo gym. Everything is dated relative to today. */
import type { Store } from '../core/store';
import { DemoBuilder } from './builder';
import { addEssentials, type Essentials } from './essentials';

/** Without members the gym has only what a desk needs: branches, roles and accounts. */
export function fillDemo(store: Store, now: number, members: number): Essentials {
  const demo = new DemoBuilder(store, now);
  let essentials!: Essentials;
  store.fill(() => {
    essentials = addEssentials(demo);
    void members;
  });
  return essentials;
}
