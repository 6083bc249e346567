/*
 * Picks the icon for a terminal's state; whatever is neither online nor without cable, null
 * included, gets the crossed-out Wi-Fi.
 */
import { Router, Unplug, WifiOff, type LucideIcon } from 'lucide-react';
import type { PresenceState } from '@main/bridge/types/terminal-status.types';

export function terminalStateIcon(state?: PresenceState | null): LucideIcon {
  if (state === 'ONLINE') return Router;
  return state === 'LINK_DOWN' ? Unplug : WifiOff;
}
