/** The messages between the main process and the page's runtime. Everything is JSON. */

/** One argument: JSON has no `undefined`, so each is wrapped in a list, and an empty list means undefined. */
export type WireArgument = readonly [unknown?];

export type FromPage =
  /** The page's runtime is ready to receive. */
  | readonly ['ready']
  /** The user pressed the shortcut of the developer tools. */
  | readonly ['dev-tools']
  | readonly ['request', id: number, channel: string, args: readonly WireArgument[]]
  | readonly ['message', channel: string, args: readonly WireArgument[]]
  /** The page wants to leave the interface. */
  | readonly ['leave', address: string]
  /** The page wants another window. */
  | readonly ['open', address: string];

export type ToPage =
  | readonly ['answer', id: number, value?: unknown]
  | readonly ['failure', id: number, message: string]
  | readonly ['event', channel: string, payload?: unknown];

/** JSON has no bytes: a byte array in the data of an answer goes as its base64 text. */
export interface PackedBytes {
  $bytes: string;
}

/** What one delivery to the page carries: messages as JSON text, or the same text gzipped and in base64. */
export type Delivery = { text: string } | { gzip: string };

export const packArguments = (args: readonly unknown[]): WireArgument[] =>
  args.map((arg) => (arg === undefined ? [] : [arg]));

export const unpackArguments = (args: readonly WireArgument[]): unknown[] => args.map(([arg]) => arg);
