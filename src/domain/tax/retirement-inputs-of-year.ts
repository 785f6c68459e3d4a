import type { RetirementInputs } from '../records/retirement-inputs';

// Some of what the user tells about themselves holds for one year only.

type YearFigures = Pick<RetirementInputs, 'otherDeferralsCents' | 'w2SocialSecurityWagesCents'>;

/** The inputs as they are for one year. */
export type InputsOfYear = YearFigures &
  Pick<RetirementInputs, 'ageAtYearEnd' | 'deferralType' | 'marginalRatePercent'>;

export function retirementInputsOfYear(inputs: RetirementInputs, year: number): InputsOfYear {
  const { birthYear, figuresByYear, ageAtYearEnd, deferralType, marginalRatePercent } = inputs;
  const own = figuresByYear?.[year];
  /** Only what nobody has typed for the year comes from before. */
  const figure = (name: keyof YearFigures) => {
    const typed = own?.[name];
    return typed === undefined ? inputs[name] : (typed ?? undefined);
  };
  return {
    ageAtYearEnd:
      birthYear === undefined ? ageAtYearEnd : birthYear === null ? undefined : year - birthYear,
    otherDeferralsCents: figure('otherDeferralsCents'),
    w2SocialSecurityWagesCents: figure('w2SocialSecurityWagesCents'),
    deferralType,
    marginalRatePercent,
  };
}

/** The stored form of what was typed for a year. */
export function withInputsOfYear(
  { figuresByYear }: Pick<RetirementInputs, 'figuresByYear'>,
  year: number,
  changes: Partial<InputsOfYear>,
): Partial<RetirementInputs> {
  const { ageAtYearEnd, otherDeferralsCents, w2SocialSecurityWagesCents, ...common } = changes;
  const figures = {
    ...('otherDeferralsCents' in changes && { otherDeferralsCents: otherDeferralsCents ?? null }),
    ...('w2SocialSecurityWagesCents' in changes && {
      w2SocialSecurityWagesCents: w2SocialSecurityWagesCents ?? null,
    }),
  };
  return {
    ...common,
    ...('ageAtYearEnd' in changes && {
      birthYear: ageAtYearEnd === undefined ? null : year - ageAtYearEnd,
    }),
    ...(Object.keys(figures).length > 0 && {
      figuresByYear: { ...figuresByYear, [year]: { ...figuresByYear?.[year], ...figures } },
    }),
  };
}
