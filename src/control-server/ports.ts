import { CodedError } from '../utils/errors.ts';
import { asWholeNumber, within } from '../utils/readers.ts';

const asPort = within(0, 65_535, asWholeNumber);

/** The ports that the environment names for the two servers; throws for one that is named and wrong. */
export function readPorts(env: NodeJS.ProcessEnv = process.env) {
  const read = (name: string) => {
    const named = env[name]?.trim();
    const port = named ? asPort(named) : undefined;
    if (port === null) throw new CodedError('wrong-port', `${name} must be a port from 0 to 65535, not "${named}"`);
    return port;
  };
  return { control: read('QUELMAR_CONTROL_PORT'), lifecycle: read('QUELMAR_LIFECYCLE_CONTROL_PORT') };
}
