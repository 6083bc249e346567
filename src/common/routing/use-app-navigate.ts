/** Moves the window to another screen, whichever router it has. */
import { useLocation } from 'wouter';

export const useAppNavigate = () => useLocation()[1];
