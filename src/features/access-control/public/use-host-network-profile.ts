/** This computer's network adapters, as the main process sees them. A failed read keeps the last good profile. */
import { useEffect, useRef, useState } from 'react';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import type { HostNetworkProfile } from '@main/bridge/types/terminal-network.types';
import { answerOf } from './bridge-answer';

export function useHostNetworkProfile() {
  const [profile, setProfile] = useState<HostNetworkProfile | null>(null);
  const [loading, setLoading] = useState(false);
  // Not the state: callers ask between two renders.
  const lastGood = useRef<HostNetworkProfile | null>(null);
  const sharedRead = useRef<Promise<HostNetworkProfile | null> | null>(null);

  async function read(force: boolean) {
    const bridge = window.api?.accessControl;
    if (!bridge) return null;
    const answer = await answerOf(() => bridge.getHostNetworkProfile(force), { log: '[useHostNetworkProfile] error:' });
    if (!answer.success) return null;
    setProfile((lastGood.current = answer.data));
    return answer.data;
  }

  /** Null when this read failed. `force` goes past the main process's short-lived copy. */
  async function reload(force = false) {
    setLoading(true);
    const fresh = await read(force);
    setLoading(false);
    return fresh;
  }

  /** The last good profile, read now if there is none yet. */
  const ensureProfile = useStableCallback(
    async () => lastGood.current ?? (sharedRead.current ??= read(false).finally(() => (sharedRead.current = null))),
  );

  useEffect(() => void ensureProfile(), [ensureProfile]);

  return { profile, nics: profile?.nics ?? [], loading, reload, ensureProfile };
}

export type HostNetwork = ReturnType<typeof useHostNetworkProfile>;
