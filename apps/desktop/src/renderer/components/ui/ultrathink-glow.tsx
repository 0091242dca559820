import { AnimatePresence, domAnimation, LazyMotion, m, useReducedMotion } from 'motion/react';
import { lazy, Suspense } from 'react';

/** Heavy and seldom seen, so it is loaded when it is first shown. */
const PulsingBorder = lazy(async () => {
  const { PulsingBorder: component } = await import('@paper-design/shaders-react');
  return { default: component };
});

interface UltrathinkGlowProps {
  enabled: boolean;
  /** The size of the positioned element around it, whose edge it lights up. */
  width?: number;
  height?: number;
}

const CORNER_RADIUS = 8;

export function UltrathinkGlow({ enabled, width = 600, height = 120 }: UltrathinkGlowProps) {
  const isStill = useReducedMotion();
  return (
    <LazyMotion features={domAnimation} strict>
      <AnimatePresence>
        {enabled && (
          <m.div
            aria-hidden
            initial={{ opacity: 0 }}
            animate={{ opacity: 1 }}
            exit={{ opacity: 0 }}
            transition={{ duration: 0.3 }}
            className="pointer-events-none absolute inset-0 overflow-hidden"
            style={{ borderRadius: CORNER_RADIUS }}
          >
            <Suspense>
              <PulsingBorder
                className="size-full"
                colors={['#0dc1fd', '#d915ef', '#ff3f2ecc']}
                colorBack="#00000000"
                // A share of half the shorter side.
                roundness={CORNER_RADIUS / (Math.min(width, height) / 2)}
                thickness={0.015}
                softness={0.5}
                intensity={0.15}
                bloom={0.15}
                spotSize={0.5}
                spots={4}
                pulse={0.2}
                smoke={0.2}
                smokeSize={0}
                speed={isStill ? 0 : 0.96}
                scale={1}
              />
            </Suspense>
          </m.div>
        )}
      </AnimatePresence>
    </LazyMotion>
  );
}
