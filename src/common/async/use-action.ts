/** The mutation under `useLocalWrite` and `useServerAction`: it never starts twice at once and is never retried. */
import { type QueryClient, replaceEqualDeep, useMutation, useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { ActionError } from './action-error';

export interface ActionOptions<Input, Data> {
  /** The record that an input is about. Calls for different records may overlap; without it no calls do. */
  targetOf?: (input: Input) => string;
  /** Reads anew what the action changes and no watch keeps current. Return the promise to have the action wait for it. */
  invalidate?: (cache: QueryClient, input: Input) => unknown;
  /** These two run once for each run, also when the screen is gone by then. */
  onSuccess?: (data: Data, input: Input) => void;
  onError?: (error: Error, input: Input) => void;
  /** The data is a secret. The query cache, which keeps the record of every run, forgets this one once it has ended. */
  isSecret?: boolean;
}

/** Not 0: the record of a run that outlives its screen would be looked at in a loop. */
const SECRET_KEPT_MS = 500;

export interface Action<Input, Data> {
  /** Resolves to the data; rejects with an error whose message is for the user. */
  mutateAsync: (input: Input) => Promise<Data>;
  /** For callers that report the outcome in `onSuccess` and `onError`. */
  mutate: (input: Input) => void;
  /** The state of the latest run. */
  isPending: boolean;
  isSuccess: boolean;
  error: Error | null;
  variables: Input | undefined;
  reset: () => void;
}

const STILL_RUNNING = 'Espera a que termine la operación anterior.';

export function useAction<Input, Data>(
  run: (input: Input) => Promise<Data>,
  { targetOf, invalidate, onSuccess, onError, isSecret }: ActionOptions<Input, Data> = {},
): Action<Input, Data> {
  const cache = useQueryClient();
  // Not React state: a second press can arrive before the next render.
  const [running] = useState(() => new Map<string, { input: Input; result: Promise<Data> }>());
  const mutation = useMutation({
    mutationFn: (input: Input) => run(input),
    networkMode: 'always',
    retry: false,
    ...(isSecret && { gcTime: SECRET_KEPT_MS }),
    async onSuccess(data, input) {
      await invalidate?.(cache, input);
      onSuccess?.(data, input);
    },
    onError: (error, input) => onError?.(error, input),
  });

  function mutateAsync(input: Input): Promise<Data> {
    const target = targetOf?.(input) ?? '';
    const earlier = running.get(target);
    if (!earlier) {
      const result = mutation.mutateAsync(input).finally(() => {
        running.delete(target);
        if (isSecret) mutation.reset();
      });
      running.set(target, { input, result });
      return result;
    }
    // The same request shares the outcome. A different one must not pass for done.
    if (replaceEqualDeep(earlier.input, input) === earlier.input) return earlier.result;
    const refusal = new ActionError(STILL_RUNNING, 'STILL_RUNNING');
    onError?.(refusal, input);
    return Promise.reject(refusal);
  }

  const { isPending, isSuccess, error, variables, reset } = mutation;
  const mutate = (input: Input) => void mutateAsync(input).catch(() => {});
  return { mutateAsync, mutate, isPending, isSuccess, error, variables, reset };
}
