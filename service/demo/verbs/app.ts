/*
 * Hands all words after the first to the member-app verb that the first word names, and builds its
 * own help from theirs.
 */
import challenge from '../member-app/challenge';
import link from '../member-app/link';
import type { Verb } from '../verb';

const TOPICS = new Map<string, Verb>([
  ['challenge', challenge],
  ['link', link],
]);

export default {
  usage: [...TOPICS].map(([name, { usage }]) => `${name} ${usage}`).join('  or  '),
  description: `Plays the member app. ${[...TOPICS.values()].map(({ description }) => description).join(' ')}`,
  // Without a word `name` is '', which no topic has, so the usage is shown.
  run(demo, [name = '', ...args]) {
    const topic = TOPICS.get(name);
    if (!topic) throw new Error(`Say what happens in the app: ${this.usage}.`);
    return topic.run(demo, args);
  },
} satisfies Verb;
