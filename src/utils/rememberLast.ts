/** A pure function that keeps its last answer for each key, for as long as it is given the very same inputs. */
export function rememberLast<Inputs extends readonly unknown[], Answer>(
  compute: (...inputs: Inputs) => Answer,
): (key: string, ...inputs: Inputs) => Answer {
  const lastByKey = new Map<string, { inputs: Inputs; answer: Answer }>();

  return (key, ...inputs) => {
    const last = lastByKey.get(key);
    if (last?.inputs.length === inputs.length && inputs.every((input, index) => input === last.inputs[index])) {
      return last.answer;
    }
    const answer = compute(...inputs);
    lastByKey.set(key, { inputs, answer });
    return answer;
  };
}
