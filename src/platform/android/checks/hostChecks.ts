/*
 * Exposes the self check and the input probe as transport commands and as functions, and sends the
 * outcome back as a `report`. Both go through `exclusive`, which shares one busy flag between
 * them, so a probe also blocks a self check. A check that throws is reported as failed, so the
 * caller needs no error handling for it.
 */
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { LineTransport } from '../transport/lineTransport.ts';
import { reportOf } from './checkLines.ts';
import { type InputProbeDeps, runInputProbe } from './inputProbe.ts';
import { runSelfCheck, type SelfCheckDeps } from './selfCheck.ts';

/** Each sends one `report` message. */
export type HostChecks = { selfCheck(): Promise<void>; inputProbe(): Promise<void> };

export type HostChecksDeps = SelfCheckDeps & InputProbeDeps & { transport: Pick<LineTransport, 'send' | 'onCommand'> };

type Report = ReturnType<typeof reportOf>;

/** Puts the commands `selfcheck` and `input-probe` on the transport. One check runs at a time. */
export function registerHostChecks(deps: HostChecksDeps): HostChecks {
  const { transport, runtime } = deps;
  let isBusy = false;

  const selfCheck = () => exclusive('selfcheck', async () => reportOf(await runSelfCheck(deps)));
  const inputProbe = () =>
    exclusive('input-probe', async () =>
      runtime.isActive()
        ? refusal('input probe refused: the bot runtime is armed or running')
        : reportOf(await runInputProbe(deps)),
    );
  transport.onCommand('selfcheck', selfCheck);
  transport.onCommand('input-probe', inputProbe);
  return { selfCheck, inputProbe };

  async function exclusive(kind: string, check: () => Promise<Report>): Promise<void> {
    const send = (report: Report) => transport.send({ type: 'report', kind, ...report });
    // There is no await between this test and the next line, so two calls can't both get through.
    if (isBusy) return send(refusal(`${kind} ignored: another check is still running`));
    isBusy = true;
    // The checks are async functions, so an early throw arrives here as a rejection too, and the
    // flag below is cleared in that case as well.
    const report = await check().catch((error) => refusal(`${kind} failed: ${safeErrorMessage(error)}`));
    // Cleared before the report goes out, so whoever answers the report with a new check finds the
    // way free.
    isBusy = false;
    send(report);
  }
}

const refusal = (line: string): Report => ({ pass: false, lines: [line] });
