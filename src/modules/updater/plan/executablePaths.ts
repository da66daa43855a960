const LONGEST_PATH = 32_767;
/** A colon anywhere but behind the drive names a hidden stream of another file. */
const FORBIDDEN = /[*?"<>|\0]|^:|^.{2,}:|^\\\\\.\\/s;
const WINDOWS_ABSOLUTE = /^([A-Za-z]:\\(?!\\)|\\\\[^\\/:]+\\[^\\/:]+\\)/;
const EXECUTABLE_NAME = /[^\\/]\.exe$/i;

/** Whether the file that the owner launched may update itself. */
export function isWindowsPortableExecutablePath(value: unknown): value is string {
  return isPlainExecutable(value) && WINDOWS_ABSOLUTE.test(value) && !value.includes('/');
}

/** Whether a replacement may be aimed at it. */
export function isPortableTargetExecutablePath(value: unknown): value is string {
  return isPlainExecutable(value) && (WINDOWS_ABSOLUTE.test(value) || (value.startsWith('/') && !value.includes('\\')));
}

function isPlainExecutable(value: unknown): value is string {
  return (
    typeof value === 'string' && value.length <= LONGEST_PATH && !FORBIDDEN.test(value) && EXECUTABLE_NAME.test(value)
  );
}
