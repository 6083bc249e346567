/** The identity part of a form that registers somebody; `UserIdentitySection` shows it. */
import { useIsFetching, useQueryClient } from '@tanstack/react-query';
import { useCallback, useInsertionEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useTodayDateString } from '@/common/clock/use-today';
import { QUERY_KEYS, type QueryKey } from '@/common/query-keys';
import { usersService } from '@/common/session/session';
import type { ResultEnvelope } from '@main/bridge/envelope';
import {
  createIdentityStore,
  identityErrorsOf,
  type IdentitySectionOptions,
  type UserExistsCheck,
} from '../identity-store';

export type { IdentitySectionOptions, UserExistsCheck };

/** Always asks the server; a text that is being asked about is not asked about twice. */
function useExistsCheck(
  keyOf: (text: string) => QueryKey,
  ask: (text: string) => Promise<ResultEnvelope<UserExistsCheck, unknown>>,
) {
  const cache = useQueryClient();
  // A staleTime of 0 makes an earlier answer count as old, while the shared query key lets calls
  // made during a running request join it. With retry off a failure reaches the caller after a
  // single attempt.
  return useCallback(
    (text: string) => cache.fetchQuery({ queryKey: keyOf(text), queryFn: () => ask(text), staleTime: 0, retry: false }),
    [cache, keyOf, ask],
  );
}

const { CHECK_EMAIL_EXISTS, CHECK_PHONE_EXISTS } = QUERY_KEYS.USERS;

export const useEmailExistsCheck = () => useExistsCheck(CHECK_EMAIL_EXISTS, usersService.checkByEmail);
const usePhoneExistsCheck = () => useExistsCheck(CHECK_PHONE_EXISTS, usersService.checkByPhone);

/**
 * Without exact, the count would take in every running query whose key starts with this one. The
 * key is built from the text now in the field, so a check of an earlier text doesn't show as
 * running.
 */
const useIsChecking = (queryKey: QueryKey) => useIsFetching({ queryKey, exact: true }) > 0;

export type UserIdentityApi = ReturnType<typeof useUserIdentitySection>;

export function useUserIdentitySection(options: IdentitySectionOptions) {
  const context = { options, hoy: useTodayDateString() };
  const ask = { email: useEmailExistsCheck(), phone: usePhoneExistsCheck() };
  // The initializer runs on the first render only, so the store outlives later renders and keeps
  // the ask functions it was created with. Newer options and a new day reach it through follow.
  const [identity] = useState(() => createIdentityStore(ask, context));
  // Has no dependency list, so it runs after each render of the hook. Insertion effects come
  // before layout and ordinary effects, which therefore already find the store working with the
  // current context.
  useInsertionEffect(() => identity.follow(context));

  // Takes out what the form shouldn't receive directly; whatever remains in actions is spread into
  // the returned object, so a new member of the identity store becomes part of the api by itself.
  const { store, follow: _, onLeavingEmail, onLeavingPhone, dialogActions, ...actions } = identity;
  const { values, checked: _checked, dialog, ...state } = useStore(store);
  // Later entries win over the spreads on an equal name. isLinked needs both create mode and a
  // chosen user id, so an edited record doesn't count as linked.
  return {
    ...actions,
    ...state,
    values,
    isLinked: options.mode === 'create' && state.selectedUserId !== '',
    mode: options.mode,
    collectFields: options.collectFields,
    requiredFields: options.requiredFields,
    /** Whether every field would pass, without telling which doesn't. */
    isValid: identityErrorsOf({ values, ...state }, context).isValid,
    emailProps: { onBlur: onLeavingEmail, isChecking: useIsChecking(CHECK_EMAIL_EXISTS(values.email)) },
    phoneProps: { onBlur: onLeavingPhone, isChecking: useIsChecking(CHECK_PHONE_EXISTS(values.phone)) },
    dialogProps: { ...dialog, ...dialogActions, userData: state.existingUserData },
  };
}
