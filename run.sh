#!/bin/bash
# run.sh name [options] < play
n=$1; shift; cat > $n.play; rm -rf d_$n; mkdir d_$n
timeout 280 /work/word/build/dev/game --headless --script $n.play --data d_$n --set tutorial=off --set calendar=seen --set offers=held "$@" 2>&1 | tail -15
