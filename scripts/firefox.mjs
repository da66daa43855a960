/** The Android roads play in Firefox, whose engine is the app's. Nothing else needs it. */
import { findFirefox } from '../world/phone/findFirefox.mjs';
import { installDebianPackage } from './debianPackage.mjs';

/** Answers whether those roads can run; under CI they must. */
export function setUpFirefox(say) {
  if (!findFirefox() && !process.env.TALOVEN_FIREFOX) installDebianPackage('firefox-esr', 'Firefox', say);
  if (findFirefox()) return true;
  if (process.env.CI)
    throw new Error('No Firefox found for the Android roads. Install it, or name it in TALOVEN_FIREFOX.');
  say('no Firefox found: the Android roads will be skipped');
  return false;
}
