/** Takes one whole line. */
export type NavigationLog = (line: string) => void;

export const technicalLog: NavigationLog = (line) => console.log(line);
