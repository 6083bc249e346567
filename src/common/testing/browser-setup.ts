/** Loads what every component needs to look and measure as it does in the window. */
import '@/common/styles/index.css';
